// What the main process and the pages say to each other about windows, dialogs and folders.

/** How often a page says that it runs. */
export const SIGN_OF_LIFE_MS = 3000;

/** In pixels of the screen. */
export interface Bounds {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** Folders of the application and of the user. */
export interface Folders {
  readonly userData: string;
  readonly logs: string;
  readonly temp: string;
  readonly documents: string;
  readonly home: string;
}

export interface MessageBoxOptions {
  /** By which the page that shows it can withdraw it. */
  readonly name?: string;
  readonly type?: 'none' | 'info' | 'error' | 'question' | 'warning';
  readonly title?: string;
  readonly message: string;
  readonly detail?: string;
  /** None or an empty list shows "OK". */
  readonly buttons?: readonly string[];
  readonly defaultId?: number;
  readonly cancelId?: number;
  readonly checkboxLabel?: string;
  readonly checkboxChecked?: boolean;
}

export interface MessageBoxResult {
  /** Index of the chosen button. */
  readonly response: number;
  readonly checkboxChecked: boolean;
}

export interface FileFilter {
  readonly name: string;
  /** Without the point. */
  readonly extensions: readonly string[];
}

export interface SaveDialogOptions {
  readonly title?: string;
  /** The folder to begin in, the name to suggest, or both. */
  readonly defaultPath?: string;
  readonly buttonLabel?: string;
  readonly filters?: readonly FileFilter[];
  /** Stands under the title. */
  readonly message?: string;
}

export interface SaveDialogResult {
  readonly canceled: boolean;
  readonly filePath?: string;
}

export interface OpenDialogOptions extends SaveDialogOptions {
  readonly properties?: readonly ('openFile' | 'openDirectory' | 'multiSelections' | 'createDirectory')[];
}

export interface OpenDialogResult {
  readonly canceled: boolean;
  readonly filePaths: readonly string[];
}

/** What a page draws when the main process asks for a dialog, and what it answers. */
export interface Dialogs {
  message: { options: MessageBoxOptions; result: MessageBoxResult };
  save: { options: SaveDialogOptions; result: SaveDialogResult & OpenDialogResult };
  open: { options: OpenDialogOptions; result: SaveDialogResult & OpenDialogResult };
}

export type DialogKind = keyof Dialogs;

/** One entry of a menu as a page draws it. */
export interface DrawnMenuItem {
  readonly label: string;
  /** Absent for entries that only hold a submenu. */
  readonly id?: number;
  readonly separator?: boolean;
  readonly accelerator?: string;
  readonly isDisabled?: boolean;
  readonly edit?: EditAction;
  readonly submenu?: readonly DrawnMenuItem[];
}

/** Editing that a text field does itself while it has the focus. */
export type EditAction = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'selectAll';

/** Default label colour: a near-white that is told apart from a white that the user chose. */
export const DefeatWhite = '#FEFFFF';

/** The window's busy counter: 0 ready, above 0 busy, 1000 or more undoing a step, 2000 or more loading a design. */
export const RENDER_COUNT_LOADING = 2000;
export const UNDO_RENDER_COUNT = 1000;
export const RENDER_COUNT_READY = 0;

/** Tabs of the sidebar. Designs hold their numbers. */
export const UI_TAB_LABEL = 0;
export const UI_TAB_DESIGN = 1;
export const UI_TAB_DATA = 2;
export const UI_TAB_PRINT = 3;

/** Views of the Data tab. Designs hold their numbers. */
export const DATA_VIEW_DATA = 0;
export const DATA_VIEW_FORM = 1;
export const DATA_VIEW_READ_ONLY = 2;

/** Id of the preview printer; printers behind it are addressed as `___MockImage___` and their own id. */
export const MockPrinterId = 'MockImage';

export const DEFAULT_FONT_ID = 'tq-font-ab2ecef61315536cba6e59dcda0de2bd';
export const FontKindBuiltIn = 'BUILT_IN';

export const PrintLogFormatFixed = 'fixed';
export const PrintLogFormatJS = 'js';

export const DEFAULT_WINDOW_WIDTH = 1110;
export const DEFAULT_WINDOW_HEIGHT = 768;

// Types of canvas objects. Design files hold these texts, and readers test the prefixes
// ELEMENT_SHAPE_ and ELEMENT_IMAGE: they never change.
export const ELEMENT_TEXT = 'ELEMENT_TEXT';
export const ELEMENT_BARCODE = 'ELEMENT_BARCODE';
export const ELEMENT_IMAGE = 'ELEMENT_IMAGE';
export const ELEMENT_IMAGE_DYNAMIC = 'ELEMENT_IMAGE_DYNAMIC';
export const ELEMENT_IMAGE_CATALOG = 'ELEMENT_IMAGE_CATALOG';
export const ELEMENT_SHAPE_CIRCLE = 'ELEMENT_SHAPE_CIRCLE';
export const ELEMENT_SHAPE_LINE = 'ELEMENT_SHAPE_LINE';
export const ELEMENT_SHAPE_SQUARE = 'ELEMENT_SHAPE_SQUARE';
export const ELEMENT_SHAPE_TRIANGLE = 'ELEMENT_SHAPE_TRIANGLE';
export const ELEMENT_DRAW = 'ELEMENT_DRAW';

/** Millimetres in an inch. */
export const MM_IN_INCHES = 25.4;

/** What a waiting remote request gets: its picture, its PDF, nothing when it was printed, or the failure. */
export type RequestAnswer =
  | {
      readonly imageData: Uint8Array | null;
      readonly width: number;
      readonly height: number;
      readonly color: boolean;
    }
  | { readonly pdfPath: string }
  | { readonly error: unknown }
  | Readonly<Record<string, never>>;

/** A remote request that waits for the outcome of its command. */
export interface WaitingRequest {
  callback(answer: RequestAnswer): void;
  /** It wants the label's picture instead of a print. */
  readonly callbackHandlesPrinting: boolean;
  /** It wants the finished PDF. */
  readonly returnsPdf: boolean;
}

/** By request reference, which is also the id of the command's print jobs. An answered request leaves the table. */
export const requestCallbacks = new Map<string, WaitingRequest>();

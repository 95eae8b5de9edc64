import { joinBytes } from '../../raster';

export interface GoDEXState {
  readonly busy: boolean;
  readonly error: string | null;
}

export const STATUS_REQUEST = joinBytes(
  '^XSET,WHENTOSENSING,0\r\n^XSET,BUZZER,0\r\n^XSET,IMMEDIATE,1\r\n~S,STATUS\r\n',
);

/** Cancels the label that the cutter got stuck at, and cuts no more. */
export const CUTTER_RECOVERY = joinBytes('\r\n~S,CANCEL\r\n^D0\r\n');

const CUTTER_ERROR = '10';

const errors: Readonly<Record<string, string | null>> = {
  '00': null,
  '01': 'Media Empty',
  '02': 'Media Empty',
  '03': 'Ribbon Empty',
  '04': 'Printer Open',
  [CUTTER_ERROR]: 'Cutter Error',
  '50': null,
};

/** The last line of the reply holds a code and the number of labels in the printer. */
export const godexState = (reply: Buffer): GoDEXState & { readonly cutterFailed: boolean } => {
  const fields = reply.toString().trim().split('\r\n').at(-1)!.split(',');
  const ready = { busy: false, error: null, cutterFailed: false };
  if (fields.length !== 2) {
    console.error('GoDEX wrong response size');
    return ready;
  }
  const [code, labels] = fields as [string, string];
  if (Number.parseInt(labels, 10) > 1) return { ...ready, busy: true };
  if (code.length !== 2) return ready;
  return {
    busy: false,
    error: Object.hasOwn(errors, code) ? errors[code]! : 'Unknown',
    cutterFailed: code === CUTTER_ERROR,
  };
};

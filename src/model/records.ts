// Every piece of state that a window holds, a design file stores or a message carries is one of these.
// A record's type and its factory share a name: `PrinterRecord({ id: 'P' })` fills in the defaults.
export * from './records/design';
export * from './records/printing';
export * from './records/window';

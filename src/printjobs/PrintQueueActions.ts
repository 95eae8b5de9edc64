// All that a screen or a message can ask of a design window's printing. Home starts without the canvas, and imports what it
// needs from where it stands.
export { resolveSets } from './amounts';
export { queuePDFData, queuePDFPath, queuePDFPaths } from './pdfJobs';
export * from './printCopy';
export { submitPrintCommand } from './printerCommands';
export * from './queue';
export type { Shown } from './takePrint';

// All that a screen or a message can ask of the window's printing.
export { resolveSets } from './amounts';
export { submitPrintCommand } from './commands';
export { queuePDFData, queuePDFPath, queuePDFPaths } from './pdfJobs';
export * from './printCopy';
export * from './queue';
export type { Shown } from './takePrint';

export * from './constants/dither';
export * from './constants/general';
export * from './constants/printerKeys';
export * from './constants/printerModes';
export * from './constants/scales';

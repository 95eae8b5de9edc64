export * from './sheets/fillOrder';
export * from './sheets/geometry';
export * from './sheets/jobLayout';
export * from './sheets/pageLayoutLink';
export * from './sheets/pageSizes';
export * from './sheets/templates';

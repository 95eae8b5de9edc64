/** Services whose files can be shared by a link, by the names under which their hosts are known. */
export const SERVICE_HOSTS = {
  googleSheets: 'docs.google.com',
  googleDrive: 'drive.google.com',
  dropbox: 'dropbox.com',
  sharePoint: 'sharepoint.com',
  oneDriveShort: '1drv.ms',
  oneDrive: 'onedrive.live.com',
} as const;

/** Where people edit a spreadsheet. */
export const spreadsheetPage = (id: string): string =>
  `https://${SERVICE_HOSTS.googleSheets}/spreadsheets/d/${encodeURIComponent(id)}`;

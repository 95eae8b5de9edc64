import { SERVICE_HOSTS } from './onlineServices';

// People share a file by a link to a page. What can be downloaded lies behind another link, which each service
// builds in its own way.

/** Begins the reason when a link gives something else. */
export const NO_DATA_FILE = 'The link leads to no data file';

const PROVIDER_GOOGLE_SHEETS = 'google-sheets';
const PROVIDER_GOOGLE_DRIVE = 'google-drive';
const PROVIDER_DROPBOX = 'dropbox';
const PROVIDER_SHAREPOINT = 'sharepoint';
const PROVIDER_ONEDRIVE = 'onedrive';

interface SharedLink {
  readonly exportUrl: string;
  /** A service, or the host of any other link. */
  readonly provider: string;
  readonly fileId?: string;
  readonly tenantName?: string;
}

interface Service {
  readonly provider: string;
  readonly marks: readonly string[];
  /** Null for a link that leads to no file. */
  readonly read: (link: string) => Omit<SharedLink, 'provider'> | null;
}

const withDownload = (link: string): string => {
  if (!link.includes('?')) return `${link}?download=1`;
  return link.includes('download=') ? link : `${link}&download=1`;
};

const services: readonly Service[] = [
  {
    provider: PROVIDER_GOOGLE_SHEETS,
    marks: [`${SERVICE_HOSTS.googleSheets}/spreadsheets`],
    read: (link) => {
      const [, fileId] = /\/spreadsheets\/d\/([\w-]+)/.exec(link) ?? [];
      if (!fileId) return null;
      const [, sheet] = /#gid=(\d+)/.exec(link) ?? /[?&]gid=(\d+)/.exec(link) ?? [];
      const format = sheet === undefined ? 'format=xlsx' : `format=csv&gid=${sheet}`;
      return {
        fileId,
        exportUrl: `https://${SERVICE_HOSTS.googleSheets}/spreadsheets/d/${fileId}/export?${format}`,
      };
    },
  },
  {
    provider: PROVIDER_GOOGLE_DRIVE,
    marks: ['file', 'open', 'uc'].map((page) => `${SERVICE_HOSTS.googleDrive}/${page}`),
    read: (link) => {
      const [, fileId] =
        /\/file\/d\/([\w-]+)/.exec(link) ??
        /\/open\?id=([\w-]+)/.exec(link) ??
        /\/uc\?(?:.*[&?])?id=([\w-]+)/.exec(link) ??
        [];
      if (!fileId) return null;
      return { fileId, exportUrl: `https://${SERVICE_HOSTS.googleDrive}/uc?export=download&id=${fileId}` };
    },
  },
  {
    provider: PROVIDER_DROPBOX,
    marks: [SERVICE_HOSTS.dropbox],
    read: (link) => {
      if (!leadsToData(link)) return null;
      const direct = link.replace(/([?&])dl=0/, '$1dl=1');
      if (/dl=[01]/.test(direct)) return { exportUrl: direct };
      return { exportUrl: `${direct}${direct.includes('?') ? '&' : '?'}dl=1` };
    },
  },
  {
    provider: PROVIDER_SHAREPOINT,
    marks: [SERVICE_HOSTS.sharePoint],
    read: (link) => {
      const host = /^https?:\/\/([^./]+)\.([^/?#]+)/.exec(link);
      const tenantName = host?.[2] === SERVICE_HOSTS.sharePoint ? host[1]!.replace(/-my$/, '') : undefined;
      return { exportUrl: withDownload(link), ...(tenantName && { tenantName }) };
    },
  },
  {
    provider: PROVIDER_ONEDRIVE,
    marks: [SERVICE_HOSTS.oneDriveShort, SERVICE_HOSTS.oneDrive],
    read: (link) => ({ exportUrl: withDownload(link) }),
  },
];

/** Where the file behind a shared link can be downloaded; null when no file is known to lie there. */
export const readSharedLink = (link: string): SharedLink | null => {
  const service = services.find(({ marks }) => marks.some((mark) => link.includes(mark)));
  if (service) {
    const read = service.read(link);
    return read && URL.canParse(read.exportUrl) ? { ...read, provider: service.provider } : null;
  }
  const exportUrl = /^https?:\/\//.test(link) ? link : `https://${link}`;
  return leadsToData(exportUrl) ? { exportUrl, provider: new URL(exportUrl).hostname } : null;
};

const leadsToData = (link: string): boolean => {
  if (!URL.canParse(link)) return false;
  const name = new URL(link).pathname.split('/').findLast(Boolean) ?? '';
  return /\.(csv|xls|xlsx|xlsm|vcf)$/i.test(name);
};

const displayNames: Readonly<Record<string, string>> = {
  [PROVIDER_GOOGLE_SHEETS]: 'Google Sheets',
  [PROVIDER_GOOGLE_DRIVE]: 'Google Drive',
  [PROVIDER_DROPBOX]: 'Dropbox',
  [PROVIDER_ONEDRIVE]: 'OneDrive',
};

/** Where a shared file lies, for the user. A direct link is known by its host. */
export const getProviderDisplayName = (provider?: string | null, tenantName?: string | null): string => {
  if (!provider) return 'Unknown Provider';
  if (provider === PROVIDER_SHAREPOINT) return tenantName ? `SharePoint (${tenantName})` : 'SharePoint';
  return displayNames[provider] ?? provider;
};

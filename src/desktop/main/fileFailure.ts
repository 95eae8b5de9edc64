const tooLarge = (path: string): string => `${path || 'This'} is too large.`;

/** What the system's error codes mean to the user of a file. */
const sentences: Readonly<Record<string, (path: string) => string>> = {
  ENOENT: (path) => `There is no file ${path}.`,
  ENOTDIR: (path) => `There is no file ${path}.`,
  EACCES: (path) => `The system does not allow access to ${path}.`,
  EPERM: (path) => `The system does not allow access to ${path}.`,
  EROFS: (path) => `${path} lies on a disk that can only be read.`,
  EISDIR: (path) => `${path} is a folder.`,
  EBUSY: (path) => `Another program is using ${path}.`,
  EMSGSIZE: tooLarge,
  ERR_FS_FILE_TOO_LARGE: tooLarge,
  ERR_STRING_TOO_LONG: tooLarge,
  ENAMETOOLONG: () => 'This name is too long.',
  ENOSPC: () => 'The disk is full.',
  EDQUOT: () => 'The disk is full.',
};

/** The same failure in words that the user can act on. */
export const fileFailure = (error: NodeJS.ErrnoException, path: string): Error => {
  const code = error.code ?? '';
  if (!Object.hasOwn(sentences, code)) return error;
  return new Error(sentences[code](path), { cause: error });
};

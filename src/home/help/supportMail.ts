import { getVersionReadable, SUPPORT_EMAIL } from '../../lib/identity';

/** Begins a mail to the support that names the running version, and its build where one is given. */
export const supportMail = (build = ''): string => {
  const version = import.meta.env.DEV ? 'DEBUG' : getVersionReadable();
  const subject = `Tavrel v${version}${build && ` build ${build}`}`;
  return `mailto:${SUPPORT_EMAIL}?subject=${encodeURIComponent(subject)}`;
};

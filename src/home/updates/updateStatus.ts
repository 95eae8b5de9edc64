/*
 * Words the update state, with the download's progress going before what a check has found.
 */
import type { OtaStateRecord } from '../../model/records';

/** What is known of a newer version, in a sentence. */
export const updateStatus = ({ progress, latestVersion, updateAvailable }: OtaStateRecord): string => {
  // At 99.9 this is still 99, and thus "downloading".
  const percent = Math.trunc(progress);
  const version = latestVersion ?? '';
  if (percent === 100) return `Quit and relaunch to use ${version}.`;
  if (percent > 0) return `Version ${version} is downloading...`;
  if (!latestVersion) return 'Click button to check for updates.';
  return updateAvailable ? `Version ${version} is available.` : 'No update needed.';
};

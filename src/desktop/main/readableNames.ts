import { spawnSync } from 'node:child_process';

type Environment = Readonly<Record<string, string | undefined>>;

/**
 * Under a locale that isn't installed, or knows no letters but English ones, the browser can't say where a file lies whose
 * name has others. It gets one that can, and keeps the language.
 */
export const readableNames = (env: Environment = process.env): Environment => {
  if (process.platform !== 'linux') return {};
  const { stdout, stderr, error } = spawnSync('locale', ['charmap'], {
    env,
    encoding: 'utf8',
    timeout: 2000,
  });
  if (error || (stdout.trim() === 'UTF-8' && stderr === '')) return {};
  const language = env.LANGUAGE || env.LC_ALL || env.LC_MESSAGES || env.LANG;
  return { LC_ALL: 'C.UTF-8', ...(language && { LANGUAGE: language }) };
};

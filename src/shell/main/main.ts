import { folders } from '../../desktop/main/folders';
import { singleInstance } from '../../desktop/main/singleInstance';

// The program runs once for each user: a later start hands over what it was given and ends at once, so the
// application itself is loaded only by the start that runs it.

const begin = async (): Promise<void> => {
  if (process.argv.includes('--smoke-test') || process.env.TV_SMOKE_TEST === '1') {
    const { runSelfTest } = await import('./selfTest');
    process.exit(await runSelfTest());
  }
  const instance = singleInstance(folders().userData, (start) => application.then((open) => open(start)));
  const application = instance.then(async (owner) => {
    if (!owner) process.exit(0);
    const { startApplication } = await import('./application');
    return startApplication({ cwd: process.cwd(), argv: process.argv.slice(2) }, owner);
  });
  await application;
};

/** Without a place for its data no window can open: a full disk, a home that can't be written. */
begin().catch(async (error: NodeJS.ErrnoException) => {
  console.error(error);
  const [{ isHeadless }, { showSystemMessage }, { fileFailure }] = await Promise.all([
    import('../../desktop/main/browser'),
    import('../../desktop/main/systemMessage'),
    import('../../desktop/main/fileFailure'),
  ]);
  const { message } = fileFailure(error, error.path ?? '');
  if (!isHeadless(process.argv)) await showSystemMessage(`Tavrel can not start: ${message}`);
  process.exit(1);
});

import { getVersionReadable, SUPPORT_EMAIL } from '../../lib/identity';
import { request } from '../../messages/window/messages';

/** Errors of the system's own files, and the browser's remark that a size was settled in the next frame. */
const IgnoredErrorStrings = ['hiberfil.sys', 'pagefile.sys', 'ResizeObserver loop'];

/** Shows the user every error that nothing else caught. */
export const installErrorHandlers = (): void => {
  addEventListener('error', (event) => errorHandler('uncaughtException')(event.error ?? event.message));
  addEventListener('unhandledrejection', (event) => errorHandler('unhandledRejection')(event.reason));
};

export const errorHandler =
  (source: 'unhandledRejection' | 'uncaughtException') =>
  (error: unknown): void => {
    const { message, stack } = error instanceof Error ? error : { message: String(error), stack: '' };
    const details = JSON.stringify(`${error} message:${message} stack:${stack} source:${source}`);
    const options = {
      type: 'error',
      title: 'Error',
      message: `Oops! Please report this error to ${SUPPORT_EMAIL}. ${getVersionReadable()}-renderer ${details}`,
    } as const;
    console.error(JSON.stringify(options));
    if (IgnoredErrorStrings.some((text) => details.includes(text))) {
      console.log('Ignoring last error');
      return;
    }
    request('messageBox', options).catch((failure) => console.error('errorHandler box:', failure));
  };

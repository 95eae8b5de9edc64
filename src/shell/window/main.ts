// Each kind of window loads only what it shows: the canvas library alone takes longer than all of Home. That comes
// while what they share is started.
const isHome = location.hash === '#/home';
const screens = isHome ? import('./homeWindow') : import('./designWindow');
const { start } = await import('./start');
await start(screens);

export {};

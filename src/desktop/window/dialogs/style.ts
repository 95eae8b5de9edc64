/**
 * Styles the dialogs inside the shadow root of their host, where `isolated` puts this text after
 * the base styles that define the colour variables. Class names must therefore agree with those
 * that the drawing code sets, such as message, buttons and main. A long message scrolls within
 * 60vh, which helps to keep the buttons in view. When the host or an element around it has the
 * class own-window, the dialog fills the window and the message takes the height that is left. Its
 * flex display is bound to `[open]`, since without that it would override the browser's hiding of
 * a closed dialog.
 */
export const dialogStyle = `
  dialog {
    width: 540px; max-width: calc(100vw - 32px); max-height: calc(100vh - 32px); padding: 20px; border: 0;
    border-radius: 8px; background: #fff; color: var(--ink); box-shadow: 0 20px 48px rgb(27 36 48 / 28%);
    animation: appear 120ms;
  }
  dialog::backdrop { background: rgb(27 36 48 / 42%); animation: appear 120ms; }
  :host-context(.own-window) dialog {
    width: 100vw; max-width: none; height: 100vh; max-height: none; border-radius: 0; box-shadow: none; animation: none;
  }
  :host-context(.own-window) dialog[open] { display: flex; flex-direction: column; }
  :host-context(.own-window) .message { flex: 1; min-height: 0; }
  :host-context(.own-window) .message > div { max-height: none; }
  @keyframes appear { from { opacity: 0; } }
  @media (prefers-reduced-motion: reduce) { dialog, dialog::backdrop { animation: none; } }
  h2 { margin: 0 0 6px; font-size: 17px; line-height: 22px; font-weight: 600; overflow-wrap: anywhere; }
  p { margin: 0; white-space: pre-wrap; overflow-wrap: anywhere; user-select: text; }
  p + p { margin-top: 8px; color: var(--soft); }

  .buttons { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 8px; margin-top: 20px; }
  .buttons button {
    min-width: 44px; min-height: 30px; padding: 4px 12px; border: 1px solid var(--button-edge); border-radius: 5px;
    background: #fff; cursor: pointer;
  }
  .buttons button:hover { background: var(--mist); }
  .buttons .main { border-color: var(--blue); background: var(--blue); color: #fff; font-weight: 600; }
  .buttons .main:hover { background: #1862ad; }
  .buttons button:disabled { border-color: var(--rule); background: var(--mist); color: var(--soft); cursor: default; }

  .message { display: flex; gap: 14px; }
  .message > .icon { color: var(--blue); }
  .message.error > .icon { color: var(--red); }
  .message.warning > .icon { color: var(--amber); }
  .message > div { flex: 1; min-width: 0; max-height: 60vh; overflow: auto; }
  label.check { display: flex; align-items: center; gap: 8px; margin-top: 14px; }
  label.check input { width: 16px; height: 16px; margin: 0; accent-color: var(--blue); }

  .row { display: grid; grid-template-columns: 52px 1fr auto; align-items: center; gap: 8px; margin-top: 8px; }
  .row > .caption { color: var(--soft); }
  .field { display: flex; grid-column: 2 / 4; border: 1px solid var(--edge); border-radius: 5px; }
  .field:focus-within { border-color: var(--blue); box-shadow: inset 0 0 0 1px var(--blue); }
  .field input { flex: 1; min-width: 0; height: 28px; padding: 4px 8px; border: 0; outline: 0; background: none; }
  .field .extension { padding: 4px 8px; color: var(--soft); }
  .path { display: flex; align-items: center; min-width: 0; overflow: hidden; }
  .path button { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
  .path button, .tool {
    display: inline-flex; min-height: 30px; align-items: center; padding: 0 6px; border: 0; border-radius: 5px;
    background: none; cursor: pointer;
  }
  .path button:hover, .tool:hover { background: var(--mist); }
  .path > .icon { color: var(--soft); }

  .files {
    height: 212px; margin-top: 8px; border: 1px solid var(--edge); border-radius: 5px; overflow: auto; outline: 0;
  }
  .files:focus-visible { border-color: var(--blue); box-shadow: inset 0 0 0 1px var(--blue); }
  .files [role=option] {
    display: flex; align-items: center; gap: 8px; height: 35px; padding: 0 10px; border-bottom: 1px solid var(--rule);
    cursor: default;
  }
  .files .name { flex: 1; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
  .files .date { color: var(--soft); font-size: 13px; }
  .files .icon { color: var(--soft); }
  .files .folder .icon { color: var(--blue); }
  .files [aria-selected=true] { background: var(--blue-tint); }
  .files:focus-visible .current { outline: 2px solid var(--blue); outline-offset: -2px; }
  .files .note { padding: 16px; color: var(--soft); text-align: center; }
  .fault { margin-top: 8px; color: var(--red); }
  .fault:empty { display: none; }
`;

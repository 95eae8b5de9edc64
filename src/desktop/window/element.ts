type Child = Node | string | null | undefined | false;

/** Makes an element with properties, listeners ("onclick") or attributes (`role`, `aria-`, `data-`) and children. */
export const element = <K extends keyof HTMLElementTagNameMap>(
  tag: K,
  properties: Readonly<Record<string, unknown>> = {},
  ...children: readonly Child[]
): HTMLElementTagNameMap[K] => {
  const made = document.createElement(tag);
  for (const [name, value] of Object.entries(properties)) {
    if (value === undefined) continue;
    if (name.includes('-') || name === 'role') made.setAttribute(name, String(value));
    // As a property, a listener that answers false would cancel the event.
    else if (name.startsWith('on')) made.addEventListener(name.slice(2), value as EventListener);
    else Object.assign(made, { [name]: value });
  }
  made.append(...(children.filter((child) => child || child === '') as (Node | string)[]));
  return made;
};

/** An icon of 24 units drawn with lines. */
export const icon = (paths: string, size = 16): HTMLElement =>
  element('span', {
    className: 'icon',
    'aria-hidden': true,
    innerHTML: `<svg viewBox="0 0 24 24" width="${size}" height="${size}" fill="none" stroke="currentColor" stroke-width="1.75" stroke-linecap="round" stroke-linejoin="round">${paths}</svg>`,
  });

/** The texts and the look of what desktop draws: its style sheet reaches nothing else, and nothing else it. */
export const isolated = (host: HTMLElement, style: string): ShadowRoot => {
  const root = host.attachShadow({ mode: 'open' });
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(baseStyle + style);
  root.adoptedStyleSheets = [sheet];
  return root;
};

const baseStyle = `
  :host {
    --ink: #1b2430; --soft: #515c6b; --blue: #1d70c5; --blue-tint: #f1f9ff; --red: #c62b2b; --amber: #b97f00;
    --mist: #f0f2f5; --edge: #89939f; --button-edge: #bcc3cd; --rule: #dde1e7;
    font: 15px / 20px "Source Sans Pro", system-ui, sans-serif;
    font-variant-numeric: tabular-nums;
    color: var(--ink);
  }
  * { box-sizing: border-box; }
  button, input { font: inherit; color: inherit; }
  .icon { display: inline-flex; flex: none; }
  :focus-visible { outline: 2px solid var(--blue); outline-offset: 1px; }
`;

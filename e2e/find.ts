export interface Found {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/**
 * Runs in the page. Finds the visible element that a user would mean: by its text or name, or by a selector that
 * begins with "#", "." or "[". With `field`, the input that belongs to it. Gives its middle, in view.
 */
export const findInPage = (query: string, field: boolean): Found | null => {
  const normal = (text: string | null | undefined) => (text ?? '').replace(/\s+/g, ' ').trim();
  const isSelector = /^[#.[]/.test(query);
  const all: Element[] = [];
  /** Those that may be meant by the query. Tests look twenty times a second: the texts of others aren't read. */
  const possible = new Set<Element>();
  const descend = (parent: ParentNode) => {
    for (const element of parent.children)
      if (normal(element.textContent).includes(query)) {
        possible.add(element);
        descend(element);
      }
  };
  const collect = (root: Document | ShadowRoot) => {
    if (!isSelector) {
      for (const named of root.querySelectorAll('[aria-label], [placeholder], [title], input'))
        possible.add(named);
      descend(root);
    }
    for (const element of root.querySelectorAll('*')) {
      all.push(element);
      if (element.shadowRoot) collect(element.shadowRoot);
    }
  };
  collect(document);

  const isVisible = (element: Element) =>
    element.getClientRects().length > 0 && element.checkVisibility({ visibilityProperty: true });
  const namesOf = (element: Element) => [
    normal(element.getAttribute('aria-label')),
    normal(element.getAttribute('placeholder')),
    normal(element.getAttribute('title')),
    element.matches('input[type=button], input[type=submit]') ? (element as HTMLInputElement).value : '',
    element.matches('script, style, html, body') ? '' : normal(element.textContent),
  ];
  const byName = () => {
    const named = all
      .filter((element) => possible.has(element))
      .map((element) => ({ element, names: namesOf(element).filter((name) => name.includes(query)) }))
      .filter(({ element, names }) => names.length > 0 && isVisible(element));
    const exact = named.filter(({ names }) => names.includes(query));
    return (exact.length > 0 ? exact : named).map(({ element }) => element);
  };
  const candidates = isSelector
    ? all.filter((element) => element.matches(query) && isVisible(element))
    : byName();

  const fieldSelector = 'input, textarea, select, [contenteditable=true]';
  const fieldOf = (element: Element): Element | null => {
    if (element.matches(fieldSelector)) return element;
    const labelled = element.closest('label')?.control;
    if (labelled) return labelled;
    // A caption stands in one row with its field.
    for (let row = element.parentElement, up = 0; row && up < 3; row = row.parentElement, up++) {
      const found = row.querySelector(fieldSelector);
      if (found) return found;
    }
    return null;
  };

  const isOnTop = (element: Element, x: number, y: number) => {
    // Seen, but not there for the pointer.
    if (element.closest('[role=tooltip]')) return true;
    let hit = document.elementFromPoint(x, y);
    while (hit?.shadowRoot) {
      const inner = hit.shadowRoot.elementFromPoint(x, y);
      if (!inner || inner === hit) break;
      hit = inner;
    }
    for (let at: Node | null = hit; at; at = at.parentNode ?? (at as ShadowRoot).host ?? null)
      if (at === element) return true;
    return false;
  };

  // The innermost element comes last; what lies under a dialog is out of reach.
  for (const candidate of candidates.reverse()) {
    const element = field ? fieldOf(candidate) : candidate;
    if (!element) continue;
    element.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    const { x, y, width, height } = element.getBoundingClientRect();
    const found = { x: x + width / 2, y: y + height / 2, width, height };
    if (isOnTop(element, found.x, found.y)) return found;
  }
  return null;
};

/*
 * Draws the same list three times into a live document, with entries that are memoised and note
 * each drawing. New arrow functions reach the list every time, so an entry can stay undrawn only
 * if the sortable context it reads stays the same too.
 */
import { memo } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { SortableList, useSortableEntry } from './SortableList';

const drawn: string[] = [];
const Entry = memo(({ id, text }: { id: string; text: string }) => {
  drawn.push(text);
  return <li {...useSortableEntry(id).entry}>{text}</li>;
});

test('A list that is drawn again leaves alone the entries that have not changed', () => {
  const root = createRoot(document.body.appendChild(document.createElement('ul')));
  const draw = (texts: Record<string, string>) => {
    // Emptied each time, so the expectation sees the third drawing alone.
    drawn.length = 0;
    // Finishes the drawing before the next call empties the notes.
    flushSync(() =>
      root.render(
        <SortableList ids={Object.keys(texts)} kind="text" nameOf={(id) => texts[id]} onMove={() => {}}>
          {Object.entries(texts).map(([id, text]) => (
            <Entry key={id} id={id} text={text} />
          ))}
        </SortableList>,
      ),
    );
  };
  draw({ a: 'one', b: 'two', c: 'three' });
  draw({ a: 'one', b: 'two', c: 'three' });
  draw({ a: 'one', b: 'new', c: 'three' });
  expect(drawn).toEqual(['new']);
  root.unmount();
});

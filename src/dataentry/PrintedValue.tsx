/*
 * Shows what a variable prints: a picture for an image data URL, otherwise text with its markup
 * styled. Null from the hook shows a non-breaking space that keeps the line's height, while an
 * empty string shows a word of its own. Markup is parsed into plain text and ranges, then cut at
 * the range borders into one span per piece.
 */
import type { CSSProperties } from 'react';
import type { VariableRecord } from '../model/records';
import { type InlineStyle, parseTavrelMarkup } from '../render/text/markup';
import styles from './PrintedValue.module.css';
import { usePrintedValue } from './usePrintedValues';

/** What the variable prints for the shown row, with its bold and raised parts. */
export const PrintedValue = ({ variable }: { variable: VariableRecord }) => {
  const printed = usePrintedValue(variable);
  return (
    <div className={styles.line}>
      <span className={styles.caption}>Prints</span>
      <output className={styles.value}>
        {/* The popup must not move once it is there. */}
        {printed === null ? '\u00a0' : printed ? <Printed value={printed} /> : 'nothing'}
      </output>
    </div>
  );
};

const Printed = ({ value }: { value: string }) =>
  value.startsWith('data:image/') ? (
    <img className={styles.picture} src={value} alt="" />
  ) : (
    <Marked text={value} />
  );

const Marked = ({ text: markup }: { text: string }) => {
  const { text, ranges } = parseTavrelMarkup(markup);
  // For the text H2O with one range from 1 to 2 this gives 0, 1, 2, 3 and so the pieces H, 2 and
  // O. Ranges must come in order and not overlap. Adjoining ones just add an empty span.
  const ends = [0, ...ranges.flatMap(({ start, end }) => [start, end]), text.length];
  return ends.slice(1).map((end, index) => {
    const start = ends[index]!;
    const range = ranges.find((styled) => styled.start === start && styled.end === end);
    return (
      <span key={index} style={range && cssOf(range.style)}>
        {text.slice(start, end)}
      </span>
    );
  });
};

const cssOf = ({ bold, italic, underline, baselineShift }: InlineStyle): CSSProperties => ({
  fontWeight: bold && 600,
  fontStyle: italic && 'italic',
  textDecoration: underline && 'underline',
  ...(baselineShift && { fontSize: '0.7em', verticalAlign: baselineShift < 0 ? 'super' : 'sub' }),
});

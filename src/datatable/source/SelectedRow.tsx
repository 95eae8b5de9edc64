import { Text } from '@mantine/core';
import { useMemo, useState } from 'react';
import { printSelectedRow } from '../../printjobs/PrintQueueActions';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvSelect } from '../../widgets/OrvSelect';
import { chooseRow, noteSearch, rowOnItsWay } from './chooseRow';
import { type RowOption, rowOptions } from './rowOptions';
import styles from './SelectedRow.module.css';

interface SelectedRowProps {
  /** For screens on which rows are only searched and printed: it has the focus, and Enter does both. */
  readonly autoFocusAndSelect?: boolean;
  /** Of a row in the open list. */
  readonly height?: number;
  /** In place of printing the row alone. */
  readonly onPrint?: () => unknown;
  /** Called with a text for which Enter has chosen no row. Without it, Enter takes the best match, which then shows. */
  readonly onUnclear?: (text: string) => void;
  /** What came of that. */
  readonly refusal?: string | null;
}

/** Finds the data row that the label shows. Enter prints it. */
export const SelectedRow = ({
  autoFocusAndSelect = false,
  height = 42,
  onPrint,
  onUnclear,
  refusal,
}: SelectedRowProps) => {
  const { dispatch } = useAppStore();
  const [isRefused, setRefused] = useState(false);
  const search = (text: string | null, isEntered: boolean) => {
    const isUnclear = text !== null && isEntered;
    setRefused(isUnclear);
    noteSearch(isUnclear ? null : text);
    if (isUnclear) onUnclear?.(text);
  };
  const { header, data, selectedRow, matchFromStart, caseSensitive } = useAppState(
    ({ dataImport }) => dataImport,
  );
  const options = useMemo(() => rowOptions({ header, data }), [header, data]);
  const current = options[selectedRow] ?? options[0];
  const choose = (index: unknown) => dispatch(chooseRow(Number(index)));
  /** Keys come faster than rows are shown. */
  const chooseNext = (step: number) =>
    choose(Math.min(Math.max((rowOnItsWay() ?? selectedRow) + step, 0), data.length - 1));
  return (
    <OrvSelect
      field={{ value: selectedRow, change: choose }}
      options={options}
      defaultValue={current}
      label="Row"
      mark={current && String(current.value + 1)}
      height={height}
      matchFromStart={matchFromStart}
      caseSensitive={caseSensitive}
      renderOption={(option) => <RowListItem option={option as RowOption} />}
      renderHint={(option) => <RowDetails option={option as RowOption} />}
      autoFocus={autoFocusAndSelect}
      onEnter={onPrint ?? (() => dispatch(printSelectedRow()))}
      onEnterSearchSelect={autoFocusAndSelect}
      onSearch={onUnclear && search}
      // The open list covers what stands below it.
      heading={isRefused && refusal && <Text c="red">{refusal}</Text>}
      onNext={chooseNext}
    />
  );
};

const RowListItem = ({ option }: { option: RowOption }) => (
  <>
    <span className={styles.text}>{option.label}</span>
    <span className="tag">{option.value + 1}</span>
  </>
);

const RowDetails = ({ option: { header, row, value } }: { option: RowOption }) => (
  <div className={styles.details}>
    <h3>Row {value + 1}</h3>
    <dl>
      {[...new Set(header)].map((name) => (
        <div key={name}>
          <dt>{shortColumnName(name)}</dt>
          <dd>{row[name]}</dd>
        </div>
      ))}
    </dl>
  </div>
);

const MAX_KEY_LENGTH = 27;

const shortColumnName = (name: string): string =>
  name.length > MAX_KEY_LENGTH ? `${name.slice(0, MAX_KEY_LENGTH).replace(/_$/, '')}...` : name;

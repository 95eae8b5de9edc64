import { Textarea } from '@mantine/core';
import { useState } from 'react';
import { LIST_OPTIONS_KEY, LIST_OPTIONS_VALUE_KEY } from '../../model/variableKinds';
import type { VariableEditorProps } from '../variableEditor';

/** The options of a list, one on each line. */
export const VariableList = ({ config, change }: VariableEditorProps) => {
  const options: readonly { readonly [LIST_OPTIONS_VALUE_KEY]: unknown }[] = config[LIST_OPTIONS_KEY] ?? [];
  const stored = options.map(({ [LIST_OPTIONS_VALUE_KEY]: value }) => String(value ?? '')).join('\n');
  /** Once something is typed, the lines stay as they are: also the empty ones, which are no options. */
  const [typed, setTyped] = useState<string | null>(null);
  const write = (text: string) => {
    setTyped(text);
    const lines = text.split('\n').filter((line) => line !== '');
    if (lines.length === 0) return;
    change(
      LIST_OPTIONS_KEY,
      lines.map((line) => ({ [LIST_OPTIONS_VALUE_KEY]: line })),
    );
  };
  return (
    <Textarea
      label={`List Options ${options.length > 0 ? `(${options.length})` : ''}`}
      placeholder="One Per Line"
      rows={6}
      value={typed ?? stored}
      onChange={({ currentTarget }) => write(currentTarget.value)}
    />
  );
};

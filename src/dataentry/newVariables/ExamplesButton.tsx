/*
 * Opens a popup of buttons that each put a text object with one or two variables onto the label.
 * The buttons come from two sources: the grouped examples, which show a single variable after some
 * words, and the counters, which pair a current number with its total. Both end in ExampleButton,
 * which dispatches the action and then reports back through onAdded.
 */
import { Button, Group } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import { addObjectShowing, type VariableToAdd } from '../../actions/variables/addVariable';
import { referenceTo } from '../../model/references';
import {
  KIND_PREFIX_SYS,
  SYS_COPIES,
  SYS_COPY,
  SYS_ROW,
  SYS_ROWS,
  systemDefaults,
} from '../../model/variableKinds';
import { useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { editorOf } from '../editors';
import { examples } from './examples';
import styles from './newVariables.module.css';

const help =
  'Variables are automatically created when the special {FORMAT} is typed in text or barcodes. They are ordered first by spreadsheet columns and then in the reverse order of Design object definition (bottom to top).';

/** Shows what variables can do: each example puts one onto the label. */
export const ExamplesButton = ({ onAdded }: { onAdded: () => void }) => (
  <OrvPopper
    on="click"
    content={
      <div className={styles.examples}>
        <p>{help}</p>
        <p>Click one of the buttons below to create a variable inside a text object.</p>
        {examples.map((group) => (
          <Group key={group[0]!.name} gap={6}>
            {group.map((example) => (
              <ExampleButton
                key={example.name}
                icon={example.kind ? editorOf(example.kind).icon : undefined}
                title={referenceTo(example)}
                help={example.help}
                variables={[example]}
                content={example.before + referenceTo(example)}
                onAdded={onAdded}
              />
            ))}
          </Group>
        ))}
        <Group gap={6}>
          {counters.map(([word, ...variables]) => {
            // The rest of the tuple keeps its two members, so it serves both as the variables to
            // add and as the parts of the text. For 'Copy' the text reads: Copy, the reference to
            // the current copy, of, the reference to the total.
            const [current, total] = variables;
            return (
              <ExampleButton
                key={word}
                icon={editorOf(KIND_PREFIX_SYS).icon}
                title={`${word} 1 of X`}
                help="System variables add print job information."
                variables={variables}
                content={`${word} ${referenceTo(current)} of ${referenceTo(total)}`}
                onAdded={onAdded}
              />
            );
          })}
        </Group>
      </div>
    }
  >
    <Button variant="default">Examples</Button>
  </OrvPopper>
);

/**
 * Has to stand above counters, which calls it while the module loads. The start value is looked up
 * by name in the system defaults.
 */
const counter = (name: string): VariableToAdd => ({
  kind: KIND_PREFIX_SYS,
  name,
  value: systemDefaults[name],
});

/**
 * The current number comes first and the total second; swapping them would turn the text around.
 * The word is also the React key, so it must differ between entries.
 */
const counters: readonly (readonly [string, VariableToAdd, VariableToAdd])[] = [
  ['Copy', counter(SYS_COPY), counter(SYS_COPIES)],
  ['Row', counter(SYS_ROW), counter(SYS_ROWS)],
];

interface ExampleButtonProps {
  readonly icon?: LucideIcon;
  readonly title: string;
  readonly help: string;
  readonly variables: readonly VariableToAdd[];
  /** Of the new text. */
  readonly content: string;
  readonly onAdded: () => void;
}

/**
 * The variables and the content must agree: content already holds the references by which the new
 * text shows these variables.
 */
const ExampleButton = ({ icon: Icon, title, help, variables, content, onAdded }: ExampleButtonProps) => {
  const { dispatch } = useAppStore();
  // onAdded waits for the dispatch, so it is not called if adding throws.
  const add = async () => {
    await dispatch(addObjectShowing(variables, content));
    onAdded();
  };
  return (
    <OrvPopper content={help}>
      <Button size="xs" variant="light" leftSection={Icon && <Icon size={14} />} onClick={add}>
        {title}
      </Button>
    </OrvPopper>
  );
};

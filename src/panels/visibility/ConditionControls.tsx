/*
 * Offers the menus that together write a visibility condition. Until a subject is chosen only the
 * subject menu is there; the menus for the direction and the test come with it. Each one reads its
 * present choice through conditionOf, which fills in defaults, and writes a single setting through
 * change.
 */
import { KIND_PREFIX_ALIAS } from '../../model/variableKinds';
import {
  HIDE_ON_PRINT_CONDITION_KEY,
  HIDE_ON_PRINT_KEY,
  HIDE_ON_PRINT_KEY_PRINTED_VALUE,
  HideOnPrintConditionKeyToText,
  HideOnPrintKeyToText,
} from '../../render/hideOnPrint';
import { useVariables } from '../../widgets/appStore';
import { OrvDropHeader } from '../../widgets/OrvDropHeader';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import type { ObjectFormProps } from '../objectPanel';
import { useVariableInsertions } from '../useVariableInsertions';
import { conditionOf, tests } from './condition';

interface ConditionControlsProps extends ObjectFormProps {
  /** The object has a text of its own, which can be tested. */
  readonly hasText: boolean;
}

/** Chooses what is tested, how, and what follows. */
export const ConditionControls = (props: ConditionControlsProps) => {
  const hasCondition = Boolean(props.config.hideOnPrintKey);
  return (
    <>
      {hasCondition && <div className="section-heading">Conditions</div>}
      {hasCondition && <HideOnPrintWhen {...props} />}
      <HideOnPrintKey {...props} />
      {hasCondition && <HideOnPrintCondition {...props} />}
    </>
  );
};

/**
 * The flag is the value stored in hideOnPrintWhen. A config without it counts as false and reads
 * as Show when.
 */
const modes: readonly (readonly [hidesWhenMet: boolean, name: string])[] = [
  [false, 'Show when...'],
  [true, 'Hide when...'],
];

const HideOnPrintWhen = ({ config, change }: ObjectFormProps) => {
  const { hidesWhenMet } = conditionOf(config);
  return (
    <PanelMenu name={hidesWhenMet ? 'Hide when...' : 'Show when...'}>
      {modes.map(([mode, name]) => (
        <Choice key={name} isChosen={mode === hidesWhenMet} onChoose={() => change('hideOnPrintWhen', mode)}>
          {name}
        </Choice>
      ))}
    </PanelMenu>
  );
};

const HideOnPrintKey = ({ config, change, hasText }: ConditionControlsProps) => {
  const variables = useVariables();
  const { subject } = conditionOf(config);
  const insertions = useVariableInsertions();
  // The insertions are mapped from the same variables in the same order, so the index pairs each
  // variable with its own. An alias gives two entries: one called SIZE is offered as {SIZE} first
  // and then by its compound name.
  const subjects = variables.flatMap(({ kind, name }, index) => {
    const insertion = insertions[index]!;
    return kind === KIND_PREFIX_ALIAS ? [{ text: name, value: `{${name}}` }, insertion] : [insertion];
  });
  // The key is stored as the subject and compared as a plain string, so an alias chosen by its
  // bare name marks that entry and not the compound one.
  const choice = (key: string, name: string) => (
    <Choice key={key} isChosen={subject === key} onChoose={() => change(HIDE_ON_PRINT_KEY, key)}>
      {name}
    </Choice>
  );
  return (
    <PanelMenu name={subject ? HideOnPrintKeyToText(subject) : 'Add conditions...'}>
      {hasText && choice(HIDE_ON_PRINT_KEY_PRINTED_VALUE, 'use the printed value')}
      {subjects.length > 0 && <OrvDropHeader>Variables</OrvDropHeader>}
      {subjects.map(({ text, value }) => choice(value, text))}
    </PanelMenu>
  );
};

/**
 * With no test stored, conditionOf answers with the keyword test that stands first in the list, so
 * the menu has a name and a mark from the start.
 */
const HideOnPrintCondition = ({ config, change }: ObjectFormProps) => {
  const { test: chosen } = conditionOf(config);
  return (
    <PanelMenu name={HideOnPrintConditionKeyToText(chosen)}>
      {tests.map((test) => (
        <Choice
          key={test}
          isChosen={test === chosen}
          onChoose={() => change(HIDE_ON_PRINT_CONDITION_KEY, test)}
        >
          {HideOnPrintConditionKeyToText(test)}
        </Choice>
      ))}
    </PanelMenu>
  );
};

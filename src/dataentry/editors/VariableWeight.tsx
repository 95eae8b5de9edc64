/*
 * Edits a weight variable: the unit and form it prints in, whether it is typed or read from a
 * scale, the unit of the input, and its tare. The parts share no local state; each one reads the
 * same `config`. A single setting goes through `change`, while `setUpVariable` is dispatched where
 * several settings, or settings and the value, have to change in one step.
 */
import { Stack } from '@mantine/core';
import { readingOf } from '../../actions/variables/scaleReadings';
import { variableRecordToCompoundName } from '../../model/references';
import {
  HIDE_ON_FORM_KEY,
  PRECISION_KEY,
  SCALE_DEVICE_KEY,
  TRAILING_PAD_KEY,
  WEIGHT_ALLOW_NEGATIVE,
  WEIGHT_ALLOW_UNSTABLE,
  WEIGHT_FROM_UNIT_KEY,
  WEIGHT_SHOW_UNIT_KEY,
  WEIGHT_TARE_KEY,
  WEIGHT_TO_UNIT_KEY,
  WEIGHT_UNITS,
} from '../../model/variableKinds';
import { parseWeightParts } from '../../variables/weight';
import { useAppState, useAppStore, useVariables } from '../../widgets/appStore';
import { OrvDropHeader } from '../../widgets/OrvDropHeader';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import type { VariableEditorProps } from '../variableEditor';
import { setUpVariable } from '../variableForm';
import { Invalid, PrintedFrom } from './PrintedFrom';
import { usePrintedWeights } from './printedWeights';
import { SettingCheck, SettingText } from './SettingFields';
import { upTo99 } from './settingTexts';
import styles from './weight.module.css';

/** How a weight prints, at the left, and where it comes from. */
export const VariableWeight = (editor: VariableEditorProps) => (
  <PrintedFrom
    printed={<PrintedWeight {...editor} />}
    source={
      <>
        <WeightSource {...editor} />
        <WeightInput {...editor} />
        <Tare {...editor} />
      </>
    }
  />
);

/**
 * The unit is picked by example: each choice shows the current weight as it would print in that
 * unit, and choosing it stores the unit alone.
 */
const PrintedWeight = ({ variable, config, change }: VariableEditorProps) => {
  // `inUnits` is empty while there is no valid weight or no target unit, and the menu then has
  // nothing to choose from. The target unit can be set in the input part as well, which doesn't
  // depend on this list.
  const { printed, inUnits } = usePrintedWeights(variable, config);
  // Undefined until a unit has been set; the part then shows "Invalid" above the menu.
  const unit: string | undefined = config[WEIGHT_TO_UNIT_KEY];
  return (
    <>
      <div className="section-heading">Printed Weight</div>
      {!unit && <Invalid>Invalid</Invalid>}
      <PanelMenu caption="Printed Weight" name={printed}>
        {inUnits.map(({ key, text }) => (
          <Choice key={key} isChosen={key === unit} onChoose={() => change(WEIGHT_TO_UNIT_KEY, key)}>
            {text}
          </Choice>
        ))}
      </PanelMenu>
      <SettingCheck name={WEIGHT_SHOW_UNIT_KEY} label={`Print Unit (${unit ?? ''})`} />
      <SettingCheck name={TRAILING_PAD_KEY} label="Pad with zeros" />
      <SettingText
        name={PRECISION_KEY}
        label="Precision"
        placeholder="Enter number..."
        read={upTo99}
        missing={0}
      />
      <SettingCheck name={WEIGHT_ALLOW_NEGATIVE} label="Display negative weight" />
      <SettingCheck name={WEIGHT_ALLOW_UNSTABLE} label="Display unstable weight" />
    </>
  );
};

/** Typed, or read from a scale. */
const WeightSource = ({ variable: { name }, config }: VariableEditorProps) => {
  // Choosing a source changes the scale, the visibility on the form and the value together, so it
  // is one dispatch and not three calls of `change`.
  const { dispatch } = useAppStore();
  const scales = useAppState((state) => state.scales);
  // A missing setting and a stored null both mean that the weight is typed by hand.
  const bound: string | null = config[SCALE_DEVICE_KEY] ?? null;
  // With no scale known and none bound there is nothing to choose, so a plain heading does. A
  // bound scale that is no longer in the list still gets the menu, as otherwise there would be no
  // way back to manual entry.
  if (scales.length === 0 && !bound) return <div className="section-heading">Weight Input</div>;
  const choose = (id: string | null, value: string) => {
    // A scale fills the variable by itself: nobody types it.
    const settings = { [SCALE_DEVICE_KEY]: id, [HIDE_ON_FORM_KEY]: id !== null };
    // Choosing the current source again must do nothing: a second click on "Manual Entry" would
    // otherwise put '0' over the weight that was typed.
    if (id !== bound) dispatch(setUpVariable(name, settings, value));
  };
  // Going back to manual entry starts from '0'. Choosing a scale passes on the reading that is
  // shown beside its name.
  return (
    <PanelMenu name="Weight Input">
      <Choice isChosen={!bound} onChoose={() => choose(null, '0')}>
        Manual Entry
      </Choice>
      {scales.length > 0 && <OrvDropHeader>Scale Weight</OrvDropHeader>}
      {scales.map((scale) => (
        <Choice
          key={scale.id}
          isChosen={scale.id === bound}
          onChoose={() => choose(scale.id, readingOf(scale))}
        >
          {scale.name}
          <span className={styles.reading}>{readingOf(scale)}</span>
        </Choice>
      ))}
    </PanelMenu>
  );
};

/**
 * Shows the incoming weight with its unit. The unit can be chosen only when neither a scale nor
 * the typed text settles it.
 */
const WeightInput = ({ variable: { name }, field: { value }, config }: VariableEditorProps) => {
  const { dispatch } = useAppStore();
  const fromUnit: string = config[WEIGHT_FROM_UNIT_KEY] ?? '';
  const typed = String(value ?? '').trim();
  // An empty value isn't parsed. It leaves `unit` null, so the menu is offered before anything is
  // typed, too.
  const { weight, unit } = typed ? parseWeightParts(typed, '') : { weight: null, unit: null };
  const isMissingUnit = !config[WEIGHT_TO_UNIT_KEY];
  // Without a unit of its own, "3/4.5" may be pounds and ounces.
  const number = unit ? weight : typed;
  // With "12" typed and "lb" as the stored unit, the menu is named "12 lb". A choice sets the unit
  // of the input and the printed unit alike, so a printed unit chosen earlier is replaced; it can
  // be changed again at the left.
  return (
    <Stack gap={6}>
      {config[SCALE_DEVICE_KEY] || unit ? (
        <div className={styles.input}>
          {number} {unit || fromUnit}
        </div>
      ) : (
        <PanelMenu caption="Unit of the input" name={`${number} ${fromUnit}`}>
          {WEIGHT_UNITS.map((key) => (
            <Choice
              key={key}
              isChosen={key === fromUnit}
              onChoose={() =>
                dispatch(setUpVariable(name, { [WEIGHT_FROM_UNIT_KEY]: key, [WEIGHT_TO_UNIT_KEY]: key }))
              }
            >
              {typed} {key}
            </Choice>
          ))}
        </PanelMenu>
      )}
      {isMissingUnit && <Invalid>Set Unit</Invalid>}
    </Stack>
  );
};

/**
 * The tare is a reference to another variable, stored as its compound name. Its value is read from
 * the variables at each render and isn't copied into the settings.
 */
const Tare = ({ variable, config, change }: VariableEditorProps) => {
  const variables = useVariables();
  const tare: string | null = config[WEIGHT_TARE_KEY] ?? null;
  // Searched among all variables and not just the offered ones, so that a chosen variable which
  // was bound to a scale later still shows its name.
  const chosen = variables.find((candidate) => variableRecordToCompoundName(candidate) === tare);
  // Leaves out the variables that read from a scale, and this variable, which can't be its own
  // tare.
  const offered = variables.filter(
    ({ name, config: { [SCALE_DEVICE_KEY]: scale } }) => !scale && name !== variable.name,
  );
  return (
    <Stack gap={6}>
      <div className="section-heading">Tare Weight</div>
      <PanelMenu caption="Tare Weight" name={chosen ? `${chosen.name} (${chosen.value ?? ''})` : 'None'}>
        {tare && (
          <Choice isChosen={false} onChoose={() => change(WEIGHT_TARE_KEY, null)}>
            None
          </Choice>
        )}
        {offered.map((candidate) => {
          // The compound name is what gets stored and compared; the plain name is only for
          // display.
          const name = variableRecordToCompoundName(candidate);
          return (
            <Choice key={name} isChosen={name === tare} onChoose={() => change(WEIGHT_TARE_KEY, name)}>
              {candidate.name}
            </Choice>
          );
        })}
      </PanelMenu>
    </Stack>
  );
};

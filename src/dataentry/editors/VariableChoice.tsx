/*
 * Shows a menu of the design's variables, narrowed by the caller's filter, and reports the pick.
 * It stores nothing itself: the choice comes in as a compound name, goes out as one through
 * onChoose, and shows once the caller passes it back.
 */
import { Stack } from '@mantine/core';
import { columnHeading } from '../../import/columnTitles';
import type { VariableRecord } from '../../model/records';
import { variableMetaForCompoundName, variableRecordToCompoundName } from '../../model/references';
import { useAppState, useVariables } from '../../widgets/appStore';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';

interface VariableChoiceProps {
  /** What the variable is chosen for. */
  readonly caption: string;
  /** Compound name of the chosen one. Its name shows even when it is gone. */
  readonly chosen: string | null | undefined;
  /**
   * Filters the menu only. A chosen variable that it rejects is missing from the list, but its
   * name still stands on the menu.
   */
  readonly isOffered: (variable: VariableRecord) => boolean;
  readonly onChoose: (compoundName: string) => void;
}

/** One of the design's variables. */
export const VariableChoice = ({ caption, chosen, isOffered, onChoose }: VariableChoiceProps) => {
  const variables = useVariables();
  const dataImport = useAppState((state) => state.dataImport);
  // Taken from the compound name itself and not looked up among the variables. Without a name the
  // menu invites a choice.
  const name = variableMetaForCompoundName(chosen)?.displayName;
  return (
    <Stack gap={0}>
      <div className="section-heading">{caption}</div>
      <PanelMenu caption={caption} name={name ? columnHeading(dataImport, name) : 'Choose Variable'}>
        {variables.filter(isOffered).map((variable) => {
          // Variables are compared and reported by compound name, but shown under their column
          // heading, which can depend on the imported data.
          const compoundName = variableRecordToCompoundName(variable);
          return (
            <Choice
              key={variable.name}
              isChosen={compoundName === chosen}
              onChoose={() => onChoose(compoundName)}
            >
              {columnHeading(dataImport, variable.name)}
            </Choice>
          );
        })}
      </PanelMenu>
    </Stack>
  );
};

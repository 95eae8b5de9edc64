import type { VariableRecord } from '../../model/records';
import { variableMetaForCompoundName, variableRecordToCompoundName } from '../../model/references';
import { useAppState } from '../../widgets/appStore';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import styles from './editors.module.css';

interface VariableChoiceProps {
  /** What the variable is chosen for. */
  readonly caption: string;
  /** Compound name of the chosen one. Its name shows even when it is gone. */
  readonly chosen: string | null | undefined;
  readonly isOffered: (variable: VariableRecord) => boolean;
  readonly onChoose: (compoundName: string) => void;
}

/** One of the design's variables. */
export const VariableChoice = ({ caption, chosen, isOffered, onChoose }: VariableChoiceProps) => {
  const variables = useAppState(({ canvasRecord }) => canvasRecord.present.variablesCached);
  return (
    <div className={styles.choice}>
      <div className="section-heading">{caption}</div>
      <PanelMenu
        caption={caption}
        name={variableMetaForCompoundName(chosen)?.displayName ?? 'Choose Variable'}
      >
        {variables.filter(isOffered).map((variable) => {
          const compoundName = variableRecordToCompoundName(variable);
          return (
            <Choice
              key={variable.name}
              isChosen={compoundName === chosen}
              onChoose={() => onChoose(compoundName)}
            >
              {variable.name}
            </Choice>
          );
        })}
      </PanelMenu>
    </div>
  );
};

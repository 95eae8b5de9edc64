import { ArrowLeft } from 'lucide-react';
import { DATE_EXAMPLES, DATE_FORMAT_KEY } from '../../model/variableKinds';
import { variableFormatsForDate, variableValueForDateFormat } from '../../variables/dates';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import type { VariableEditorProps } from '../variableEditor';
import { DateFormatHelp } from './DateFormatHelp';
import styles from './dates.module.css';
import { SettingText } from './SettingFields';
import { WithSidePanel } from './WithSidePanel';

/** How a date prints, at the left, and what it is read from. */
export const DateEditor = ({ field: { value, change: changeDate }, config, change }: VariableEditorProps) => {
  const format: string = config[DATE_FORMAT_KEY];
  const formats = variableFormatsForDate(value);
  return (
    <div className={styles.editor}>
      <div className={styles.column}>
        <div className="section-heading">Printed Format</div>
        {formats.length > 0 ? (
          <PanelMenu
            caption="Printed Format"
            name={variableValueForDateFormat(value, format) ?? ''}
            closesOnChoice
          >
            {formats.map(({ key, value: example }) => (
              <Choice key={key} isChosen={key === format} onChoose={() => change(DATE_FORMAT_KEY, key)}>
                {example}
              </Choice>
            ))}
          </PanelMenu>
        ) : (
          <span className={styles.invalid}>Invalid Date</span>
        )}
        <WithSidePanel label="Formats" width={200} panel={<DateFormatHelp date={value} />}>
          <SettingText name={DATE_FORMAT_KEY} label="Format" placeholder="Enter format..." />
        </WithSidePanel>
      </div>
      <ArrowLeft className={styles.arrow} size={20} strokeWidth={1.75} aria-hidden />
      <div className={styles.column}>
        <div className="section-heading">Date Input</div>
        <PanelMenu caption="Date Input" name={value || 'Click for Examples'} closesOnChoice>
          {DATE_EXAMPLES.map((example) => (
            <Choice key={example} isChosen={example === value} onChoose={() => changeDate(example)}>
              {example}
            </Choice>
          ))}
        </PanelMenu>
        <p className={styles.note}>↑ Click for Examples</p>
      </div>
    </div>
  );
};

import { DATE_EXAMPLES, DATE_FORMAT_KEY } from '../../model/variableKinds';
import { variableFormatsForDate, variableValueForDateFormat } from '../../variables/dates';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import type { VariableEditorProps } from '../variableEditor';
import { DateFormatHelp } from './DateFormatHelp';
import styles from './dates.module.css';
import { Invalid, PrintedFrom } from './PrintedFrom';
import { SettingText } from './SettingFields';
import { WithSidePanel } from './WithSidePanel';

/** How a date prints, at the left, and what it is read from. */
export const DateEditor = ({ field: { value, change: changeDate }, config, change }: VariableEditorProps) => {
  const format: string = config[DATE_FORMAT_KEY];
  const formats = variableFormatsForDate(value);
  return (
    <PrintedFrom
      printed={
        <>
          <div className="section-heading">Printed Format</div>
          {formats.length > 0 ? (
            <PanelMenu caption="Printed Format" name={variableValueForDateFormat(value, format) ?? ''}>
              {formats.map(({ key, value: example }) => (
                <Choice key={key} isChosen={key === format} onChoose={() => change(DATE_FORMAT_KEY, key)}>
                  {example}
                </Choice>
              ))}
            </PanelMenu>
          ) : (
            <Invalid>Invalid Date</Invalid>
          )}
          <WithSidePanel label="Formats" width={200} panel={<DateFormatHelp date={value} />}>
            <SettingText name={DATE_FORMAT_KEY} label="Format" placeholder="Enter format..." />
          </WithSidePanel>
        </>
      }
      source={
        <>
          <div className="section-heading">Date Input</div>
          <PanelMenu caption="Date Input" name={value || 'Click for Examples'}>
            {DATE_EXAMPLES.map((example) => (
              <Choice key={example} isChosen={example === value} onChoose={() => changeDate(example)}>
                {example}
              </Choice>
            ))}
          </PanelMenu>
          <p className={styles.note}>↑ Click for Examples</p>
        </>
      }
    />
  );
};

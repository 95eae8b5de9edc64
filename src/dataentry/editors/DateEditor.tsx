/*
 * Edits a date variable in two halves: the format it prints in and the input it is read from. The
 * input is first resolved to a date for the current state, and that date then feeds the menu of
 * formats, the name shown on the menu and the help panel. So a change of input redraws every
 * example, while a change of format leaves the input alone.
 */
import { variableRecordToCompoundName } from '../../model/references';
import { DATE_EXAMPLES, DATE_FORMAT_KEY, DEFAULT_DATE_FORMAT } from '../../model/variableKinds';
import { dateOfRow } from '../../variables/columnDates';
import { INVALID_DATE, variableFormatsForDate, variableValueForDateFormat } from '../../variables/dates';
import { valuesLocale } from '../../variables/valuesLocale';
import { useAppState } from '../../widgets/appStore';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import type { VariableEditorProps } from '../variableEditor';
import { DateFormatHelp } from './DateFormatHelp';
import { Invalid, PrintedFrom } from './PrintedFrom';
import { SettingText } from './SettingFields';
import { WithSidePanel } from './WithSidePanel';

/** How a date prints, at the left, and what it is read from. */
export const DateEditor = ({ variable, field, config, change }: VariableEditorProps) => {
  // Renamed because there are two: changeDate writes the variable's value, change writes one of
  // its settings.
  const { value, change: changeDate } = field;
  // The compound name is passed along with the typed value, since the date can depend on the
  // variable and the state and not on the text alone.
  const date = useAppState((state) => dateOfRow(value, variableRecordToCompoundName(variable), state));
  // With || an emptied format field falls back to the default too, not just a missing setting.
  const format: string = config[DATE_FORMAT_KEY] || DEFAULT_DATE_FORMAT;
  const locale = useAppState(valuesLocale);
  // An empty list means there is nothing to choose from, and the invalid notice takes the menu's
  // place. A format typed by hand that isn't in the list marks no choice, yet the menu's name
  // still shows the date in it.
  const formats = variableFormatsForDate(date, locale);
  return (
    <PrintedFrom
      printed={
        <>
          <div className="section-heading">Printed Format</div>
          {formats.length > 0 ? (
            <PanelMenu caption="Printed Format" name={variableValueForDateFormat(date, format, locale) ?? ''}>
              {formats.map(({ key, value: example }) => (
                <Choice key={key} isChosen={key === format} onChoose={() => change(DATE_FORMAT_KEY, key)}>
                  {example}
                </Choice>
              ))}
            </PanelMenu>
          ) : (
            <Invalid>{INVALID_DATE}</Invalid>
          )}
          <WithSidePanel label="Formats" width={200} panel={<DateFormatHelp date={date} />}>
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
          <p className="help-text">↑ Click for Examples</p>
        </>
      }
    />
  );
};

import { escapedForPattern } from '../../lib/texts';
import type { Values } from '../../lib/values';
import { MOCK_SAVE_FILENAME, PRINTER_COPIES, PRINTER_SETS } from '../../model/constants';
import { objectKinds } from '../../model/objectKinds';
import type {
  CanvasObjectRecord,
  LabelConfigRecord,
  UIStateRecord,
  VariableRecord,
} from '../../model/records';
import { referenceTo, variableRecordToCompoundName } from '../../model/references';
import { SCRIPT_KEY, SETTINGS_NAMING_VARIABLES } from '../../model/variableKinds';

// A variable that gets another name or kind is named anew wherever a design refers to it: what kept the old
// name would print blank.

/** A variable as it was and as it is from now on. */
export interface Renaming {
  readonly from: Pick<VariableRecord, 'name' | 'kind'>;
  readonly to: Pick<VariableRecord, 'name' | 'kind'>;
}

const printerSettingsWithReferences = [PRINTER_COPIES, PRINTER_SETS, MOCK_SAVE_FILENAME];

export const inObject = (
  object: CanvasObjectRecord,
  settings: readonly string[],
  renaming: Renaming,
): CanvasObjectRecord => {
  const config = inTexts(object.config, settings, renaming);
  return config === object.config ? object : { ...object, config };
};

/** The settings of an object that can refer to variables. */
export const referringSettings: readonly string[] = [
  'text',
  'hideOnPrintKey',
  'fill',
  'fillKey',
  'strokeKey',
];

/** Static pictures and drawings keep their colours' references when a variable is renamed. */
export const settingsForRename = ({ type }: CanvasObjectRecord): readonly string[] =>
  objectKinds[type]?.keepsColorReferences ? ['hideOnPrintKey'] : referringSettings;

/** The inputs and scripts of other variables. */
export const inVariable = (variable: VariableRecord, renaming: Renaming): VariableRecord => {
  const { from, to } = renaming;
  const compoundName = variableRecordToCompoundName(to);
  const names: Readonly<Record<string, string>> = {
    [from.name]: from.kind === to.kind ? to.name : compoundName,
    [variableRecordToCompoundName(from)]: compoundName,
  };
  const changed: Record<string, unknown> = {};
  for (const key of SETTINGS_NAMING_VARIABLES) {
    const name = variable.config[key];
    if (typeof name === 'string' && Object.hasOwn(names, name)) changed[key] = names[name];
  }
  const source = variable.config[SCRIPT_KEY];
  const script = typeof source === 'string' ? inScript(source, renaming) : source;
  if (script !== source) changed[SCRIPT_KEY] = script;
  if (Object.keys(changed).length === 0) return variable;
  return { ...variable, config: { ...variable.config, ...changed } };
};

/** Scripts read "variables.PRICE" and "variables['DATE:SOLD']". */
export const inScript = (source: string, { from, to }: Renaming): string => {
  const before = escapedForPattern(variableRecordToCompoundName(from));
  const after = variableRecordToCompoundName(to);
  const member = after.includes(':') ? `['${after}']` : `.${after}`;
  return source
    .replace(
      new RegExp(`(\\bvariables\\s*(?:\\?\\.)?\\[\\s*(['"\`]))${before}(?=\\2\\s*\\])`, 'g'),
      (_, begin) => begin + after,
    )
    .replace(new RegExp(`(\\bvariables)\\s*(\\??)\\.\\s*${before}(?![\\w$])`, 'g'), (_, object, optional) =>
      optional && member.startsWith('[') ? `${object}?.${member}` : object + optional + member,
    );
};

/** How much to print, and under which file names. */
export const inLabelConfig = (labelConfig: LabelConfigRecord, renaming: Renaming): LabelConfigRecord => {
  const printerConfig = inTexts(labelConfig.printerConfig, printerSettingsWithReferences, renaming);
  return printerConfig === labelConfig.printerConfig ? labelConfig : { ...labelConfig, printerConfig };
};

/** The variables whose typed values say how many labels a form prints. */
export const inUI = (ui: UIStateRecord, { from, to }: Renaming): Partial<UIStateRecord> => {
  const renamed = (name: string | null) => {
    if (name === from.name) return to.name;
    return name === variableRecordToCompoundName(from) ? variableRecordToCompoundName(to) : name;
  };
  return {
    formPrintCopyVariable: renamed(ui.formPrintCopyVariable),
    formPrintSetsVariable: renamed(ui.formPrintSetsVariable),
  };
};

/**
 * A reference without the kind prints what was typed, one with it the finished date or weight. A new name leaves that as it
 * is; a new kind reaches all.
 */
const inTexts = (settings: Values, keys: readonly string[], { from, to }: Renaming): Values => {
  const reference = new RegExp(`\\{((?:[A-Z][A-Z0-9_]*:)*)${escapedForPattern(from.name)}\\}`, 'g');
  const replaced = (_: string, kinds: string) =>
    from.kind === to.kind ? `{${kinds}${to.name}}` : referenceTo(to);
  const changed = keys.flatMap((key) => {
    const text = settings[key];
    if (typeof text !== 'string') return [];
    const renamed = text.replace(reference, replaced);
    return renamed === text ? [] : [[key, renamed]];
  });
  return changed.length === 0 ? settings : { ...settings, ...Object.fromEntries(changed) };
};

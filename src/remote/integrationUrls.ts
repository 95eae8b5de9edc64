import type { Values } from '../lib/values';
import { MOCK_TARGET_PRINTER, MockPrinterId } from '../model/constants';
import { designNameOf } from '../model/designName';
import type { AppStateRecord, VariableRecord } from '../model/records';
import { displayNameOf, variableRecordToCompoundName } from '../model/references';
import { KIND_PREFIX_CALC, KIND_PREFIX_SYS } from '../model/variableKinds';
import { PrintPath } from './addresses';
import { PrintURLPrefix } from './printLink';
import { quotedRuns } from './quotedRuns';
import { toSingleQuotedRJSONToken } from './relaxedJson';

// Ready-made commands by which other programs print the open design. People paste them into shells and scripts,
// so nothing in a name or a value may mean anything there: only letters, digits and a few marks stay as they are.

export interface IntegrationUrls {
  readonly mqttEnabled: boolean;
  readonly httpEnabled: boolean;
  /** Why there are no addresses yet. */
  readonly error: string | null;
  /** They name a variable that the design's file hasn't got yet. */
  readonly areAhead: boolean;
  /** For the system's open command: names the design's file. */
  readonly localCommandURL: string | null;
  readonly mqttURL: string | null;
  /** For the address bar of a web browser. */
  readonly browserURL: string | null;
  /** Answers with the label's picture. */
  readonly apiGetEncodedURL: string | null;
  readonly apiPostURL: string | null;
}

type Addresses = Omit<IntegrationUrls, 'mqttEnabled' | 'httpEnabled' | 'areAhead'>;

export const StateToIntegrationPayload = (state: AppStateRecord): IntegrationUrls => {
  const { settings, saved, canvasRecord } = state;
  return {
    mqttEnabled: settings.mqttEnabled ?? false,
    httpEnabled: settings.httpEnabled ?? false,
    areAhead: areAheadOfFile(state),
    ...buildIntegrationUrls({
      savedPath: saved?.path,
      httpPort: settings.httpPort,
      printer: StateToPayloadPrinterID(state),
      ...integrationVariablesFromCanvas(canvasRecord.present.variables),
    }),
  };
};

/** The columns of a list count as soon as the window has it. */
const areAheadOfFile = ({ saved, canvasRecord, dataImport }: AppStateRecord): boolean => {
  const inFile = (saved?.canvasRecord.variables ?? []).filter(isGiven).map(({ name }) => name);
  const known = new Set([...inFile, ...dataImport.header.map(displayNameOf)]);
  return canvasRecord.present.variables.some((variable) => isGiven(variable) && !known.has(variable.name));
};

/** The design's printer as a command names it, also while that is switched off. */
const StateToPayloadPrinterID = (state: AppStateRecord): string => {
  const { designPrinter, selectedPrinter, labelConfig } = state;
  const id = designPrinter?.id || selectedPrinter?.id;
  if (id && id !== MockPrinterId) return id;
  const target = labelConfig.printerConfig[MOCK_TARGET_PRINTER];
  return target ? `System-${target}` : 'Preview';
};

/** Whether a command may set its value. */
const isGiven = ({ kind }: VariableRecord): boolean => kind !== KIND_PREFIX_CALC && kind !== KIND_PREFIX_SYS;

/** The values that a command may set, in both forms of JSON. */
export const integrationVariablesFromCanvas = (variables: readonly VariableRecord[]) => {
  const printableVariables = Object.fromEntries(
    variables.filter(isGiven).map((variable) => [variableRecordToCompoundName(variable), variable.value]),
  );
  return {
    printableVariables,
    variableJSON: JSON.stringify(printableVariables),
    variableRJSON: variablesToSingleQuotedRjson(printableVariables),
    hasVariables: Object.keys(printableVariables).length > 0,
  };
};

const variablesToSingleQuotedRjson = (variables: Values): string =>
  Object.entries(variables)
    .map(([name, value]) => {
      const text = String(value ?? '')
        .replaceAll('\\', '\\\\')
        .replaceAll('\n', '\\n')
        .replaceAll('\r', '\\r');
      return `${toSingleQuotedRJSONToken(name, { isKey: true })}:${toSingleQuotedRJSONToken(text) || "''"}`;
    })
    .join(',');

interface AddressParts {
  readonly savedPath: string | null | undefined;
  readonly httpPort: number;
  readonly printer: string;
  readonly variableJSON: string;
  readonly variableRJSON: string;
  readonly hasVariables: boolean;
}

export const buildIntegrationUrls = (parts: AddressParts): Addresses => {
  const { savedPath, httpPort, printer, variableJSON, variableRJSON, hasVariables } = parts;
  if (!savedPath)
    return {
      error: 'Save the document to view the URLs.',
      localCommandURL: null,
      mqttURL: null,
      browserURL: null,
      apiGetEncodedURL: null,
      apiPostURL: null,
    };
  const printApi = `http://localhost:${httpPort}${PrintPath}`;
  const file = `file=${inertPath(savedPath)}`;
  const name = designNameOf(savedPath);
  const relaxed = hasVariables ? `variables=${inertQuotes(variableRJSON)}` : '';
  const values = hasVariables ? `variables=${inertOnTheWeb(variableJSON)}` : '';
  const encoded = `design=${inertOnTheWeb(name)}&${values}`;
  // A request has to say what it wants printed. Such a design has the same label for all rows.
  const requested = hasVariables ? encoded : `${encoded}rows=1`;
  const print = `&printer=${inertPath(printer)}&window=show&copies=1`;
  return {
    error: null,
    localCommandURL: `${PrintURLPrefix}?${file}&${relaxed}${print}`,
    mqttURL: `${PrintURLPrefix}?design=${inertPath(name)}&${relaxed}${print}`,
    browserURL: `${PrintURLPrefix}?${encoded}${print}`,
    apiGetEncodedURL: `${printApi}?${requested}`,
    apiPostURL: `${printApi}?${requested}${print}`,
  };
};

const inert = (text: string, active = /[^\p{L}\p{M}\p{N}_.,:/@=-]/gu): string =>
  text.replace(/\p{Surrogate}/gu, '\uFFFD').replace(active, encodeCharacter);

/** What the platform's encoder leaves alone means something to a shell as well. */
const encodeCharacter = (character: string): string =>
  /[!'()*~]/.test(character)
    ? `%${character.charCodeAt(0).toString(16).toUpperCase()}`
    : encodeURIComponent(character);

/** Clients send addresses as they are given, and a request takes no letters beyond the plain ones. */
const inertOnTheWeb = (text: string): string => inert(text, /[^\w.,:/@=-]/gu);

/** Windows paths keep their backslashes. */
const inertPath = (text: string): string => inert(text, /[^\p{L}\p{M}\p{N}_.,:/@=\\-]/gu);

/** Keeps the quotes of the relaxed form, by which a link's reader finds the values. */
const inertQuotes = (relaxedJson: string): string => {
  let text = '';
  let from = 0;
  for (const [start, end] of quotedRuns(relaxedJson)) {
    text += relaxedJson.slice(from, start + 1) + inert(relaxedJson.slice(start + 1, end - 1));
    from = end - 1;
  }
  return text + relaxedJson.slice(from);
};

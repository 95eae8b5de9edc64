import type { DriverOptionMap } from '../../model/driverOptions';

/** What a label's print may need to change, of the many options that drivers have. */
const KEPT_OPTIONS = [
  'PageSize',
  'InputSlot',
  'Duplex',
  'MediaType',
  'cupsPrintQuality',
  'EPIJ_Medi',
  'EPIJ_Qual',
  'EPIJ_LbAc',
];

const ONE_SIDE = 'None';

/** The options of a printer, from the description that its driver gives (PPD). */
export const readDriverOptions = (description: string): DriverOptionMap => {
  const options = KEPT_OPTIONS.map((name) => [name, choicesOf(name, description)] as const);
  return Object.fromEntries(options.filter(([, choices]) => Object.keys(choices).length > 0));
};

const choicesOf = (name: string, description: string): Record<string, boolean> => {
  const preset = new RegExp(`^\\*Default${name}: *(\\S+)`, 'm').exec(description)?.[1];
  // The back of a label sheet is no place for labels, whatever the office prints its letters on.
  const present = name === 'Duplex' ? ONE_SIDE : preset;
  const lines = description.matchAll(new RegExp(`^\\*${name} ([^/:\\s]+)`, 'gm'));
  const choices = Object.fromEntries([...lines].map(([, choice]) => [choice!, choice === present]));
  const takesAnySize = name === 'PageSize' && /^\*CustomPageSize True:/m.test(description);
  return takesAnySize ? { ...choices, Custom: present === 'Custom' } : choices;
};

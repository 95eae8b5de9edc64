import { expect, test } from 'vitest';
import { PrintJobRecord } from '../model/records';
import { splitCopies } from './copies';

const handlesCopies = { JOB_HANDLES_COPIES: true };
const batch = { MOCK_MODE: 'MOCK_MODE_BATCH_PDF' };

/** Each part as its copies, F for a first label and M when more follow. */
test.each([
  ['one for each copy', {}, {}, 3, true, false, ['3FM', '2M', '1']],
  ['in the middle of a print', {}, {}, 2, false, true, ['2M', '1M']],
  ['a single copy', {}, {}, 1, true, true, ['1FM']],
  ['the printer repeats', handlesCopies, {}, 3, false, true, ['3M']],
  ['the printer takes several labels', { JOB_HANDLES_MULTI_LABELS: true }, {}, 3, true, false, ['3F']],
  [
    'the job wants each copy',
    handlesCopies,
    { IGNORE_JOB_HANDLES_COPIES: true },
    2,
    true,
    false,
    ['2FM', '1'],
  ],
  ['a sheet for each label', handlesCopies, batch, 3, false, true, ['3F']],
])('%s', (_, capabilities, config, copies, isFirstLabel, moreLabelsToPrint, expected) => {
  const job = PrintJobRecord({ config, copies, isFirstLabel, moreLabelsToPrint });
  const parts = [...splitCopies(job, capabilities)].map(
    (part) => `${part.copies}${part.isFirstLabel ? 'F' : ''}${part.moreLabelsToPrint ? 'M' : ''}`,
  );
  expect(parts).toEqual(expected);
});

import { useState } from 'react';
import { isEqual } from '../lib/values';

/**
 * The text being typed into a field whose value is another than the text: "2." on the way to "2.5" is 2.
 * It shows as long as the field has the value that was typed; `end` it when the field is left.
 */
export const useDraft = (value: unknown) => {
  const [draft, setDraft] = useState<{ text: string; value: unknown } | null>(null);
  return {
    draft: draft && isEqual(draft.value, value) ? draft.text : null,
    begin: (text: string, typedValue: unknown) => setDraft({ text, value: typedValue }),
    end: () => setDraft(null),
  };
};

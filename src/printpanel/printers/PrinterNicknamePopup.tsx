/*
 * Edits a nickname in a local text and reports it only on Enter or on a click, so typing alone
 * changes nothing outside. Removing is a button of its own, which is there only while a nickname
 * is set.
 */
import { Button, TextInput } from '@mantine/core';
import { X } from 'lucide-react';
import { useId, useState } from 'react';
import { onlyLettersNumbersSpaces } from '../../lib/texts';
import { FieldRow, JoinedControls } from '../../widgets/FieldRow';

/**
 * Counted after the characters that aren't allowed have been dropped, so these don't use up any of
 * the length.
 */
const LONGEST_NICKNAME = 20;

interface PrinterNicknamePopupProps {
  readonly nickname: string;
  /** Called with null to remove the nickname. */
  readonly onNicknameChange: (nickname: string | null) => void;
}

/** Gives a USB printer a name of the user's own. */
export const PrinterNicknamePopup = ({ nickname, onNicknameChange }: PrinterNicknamePopupProps) => {
  // The nickname is only the starting text: a later change of it doesn't reach the field while
  // this stays mounted.
  const [text, setText] = useState(nickname);
  const id = useId();
  // Trimmed here and not while typing, as otherwise no space could be typed between two words.
  const rename = () => onNicknameChange(text.trim());
  return (
    <>
      <FieldRow caption="Nickname" htmlFor={id}>
        <JoinedControls>
          <TextInput
            id={id}
            placeholder="Optional"
            value={text}
            onChange={({ currentTarget }) =>
              setText(onlyLettersNumbersSpaces(currentTarget.value).slice(0, LONGEST_NICKNAME))
            }
            onKeyDown={({ key }) => key === 'Enter' && rename()}
          />
          <Button variant="default" disabled={text === nickname} onClick={rename}>
            Rename
          </Button>
        </JoinedControls>
      </FieldRow>
      {nickname !== '' && (
        <Button
          variant="default"
          size="xs"
          leftSection={<X size={14} />}
          onClick={() => onNicknameChange(null)}
        >
          Remove Nickname
        </Button>
      )}
    </>
  );
};

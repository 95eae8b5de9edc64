/*
 * Renders a text input for one offset of the printer, with two buttons that move it by one. Typed
 * text is held as a draft while the number read from it is stored, so the two may differ until the
 * input loses the focus. The buttons leave the draft aside and step from the number in the design.
 */
import { Button, TextInput } from '@mantine/core';
import { ChevronsDown, ChevronsLeft, ChevronsRight, ChevronsUp, type LucideIcon } from 'lucide-react';
import { useId } from 'react';
import { GAP_AS_BLINE } from '../../model/constants';
import { useAppState } from '../../widgets/appStore';
import { FieldRow, JoinedControls } from '../../widgets/FieldRow';
import { useField } from '../../widgets/form/FormScope';
import { useDraft } from '../../widgets/useDraft';
import type { Named, Offset } from '../options';
import { offsetFromText, steppedOffset } from './offeredOffsets';

/** A number of dots with a button for each direction. */
export const OffsetField = ({ name, caption, blackLineCaption, moves }: Named<Offset>) => {
  const { value, change } = useField(name);
  const { draft, begin, end } = useDraft(value);
  const design = useAppState(({ labelConfig }) => labelConfig.printerConfig);
  const id = useId();
  // The other caption needs exactly `true`; a stored text such as 'true' keeps the usual one.
  const text = blackLineCaption && design[GAP_AS_BLINE] === true ? blackLineCaption : caption;

  const stepper = (step: 1 | -1, direction: string, Icon: LucideIcon) => (
    <Button
      variant="default"
      w={30}
      px={0}
      aria-label={`${text}: ${direction}`}
      // From the stored value: a double click is one step.
      onClick={() => change(steppedOffset(design[name], step))}
    >
      <Icon />
    </Button>
  );
  return (
    <FieldRow caption={text} htmlFor={id}>
      <JoinedControls>
        <TextInput
          id={id}
          inputMode="numeric"
          placeholder={moves ? '0' : 'Default'}
          value={draft ?? String(value ?? '')}
          onFocus={({ currentTarget }) => currentTarget.select()}
          onChange={({ currentTarget }) => {
            // A lone minus gives undefined: the draft shows it and the stored value stays, so that
            // -5 can be typed. An emptied input stores the empty text, and "12x" stores 12.
            const typed = offsetFromText(currentTarget.value);
            begin(currentTarget.value, typed ?? value);
            if (typed !== undefined) change(typed);
          }}
          onBlur={end}
        />
        {moves === 'across' ? (
          <>
            {stepper(-1, 'left', ChevronsLeft)}
            {stepper(1, 'right', ChevronsRight)}
          </>
        ) : (
          <>
            {stepper(-1, 'down', ChevronsDown)}
            {stepper(1, 'up', ChevronsUp)}
          </>
        )}
      </JoinedControls>
    </FieldRow>
  );
};

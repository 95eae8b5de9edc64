/*
 * Offers six alignments for the selected objects and, for several texts, a way to merge them. It
 * serves both a selection of several and the menu of a single object; isSelection and the number
 * of selected objects decide between buttons, a notice and nothing. The dispatched actions carry
 * no object ids, so they depend on the selection in the store.
 */
import { Button, Stack } from '@mantine/core';
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignStartHorizontal,
  AlignStartVertical,
  type LucideIcon,
} from 'lucide-react';
import { alignSelected } from '../../actions/objects/canvasObjects';
import { mergeSelected } from '../../actions/objects/mergeTexts';
import { ELEMENT_TEXT } from '../../model/constants';
import {
  ALIGN_BOTTOM,
  ALIGN_CENTER,
  ALIGN_LEFT,
  ALIGN_MIDDLE,
  ALIGN_RIGHT,
  ALIGN_TOP,
} from '../../render/placement';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { ControlRow, RowButton } from '../../widgets/ControlRow';
import { OrvPopper } from '../../widgets/OrvPopper';

/**
 * Lucide names these icons after the line that the shapes are aligned to. That is why left, center
 * and right take the Vertical icons, and top, middle and bottom the Horizontal ones.
 */
const alignments: readonly (readonly [alignment: string, name: string, icon: LucideIcon])[] = [
  [ALIGN_LEFT, 'Align Left', AlignStartVertical],
  [ALIGN_CENTER, 'Align Center', AlignCenterVertical],
  [ALIGN_RIGHT, 'Align Right', AlignEndVertical],
  [ALIGN_TOP, 'Align Top', AlignStartHorizontal],
  [ALIGN_MIDDLE, 'Align Middle', AlignCenterHorizontal],
  [ALIGN_BOTTOM, 'Align Bottom', AlignEndHorizontal],
];

/**
 * Aligns what is selected. With `isSelection` it stands for several objects together, otherwise in the menu of one.
 */
export const SelectedObjectActions = ({ isSelection = false }: { isSelection?: boolean }) => {
  const { dispatch } = useAppStore();
  const objects = useAppState(({ canvasRecord }) => canvasRecord.present.objects);
  const selected = objects.filter((object) => object.selected);
  // Compared with the whole selection further down: two texts and a barcode give 2 of 3, so the
  // note about fonts appears but the Merge button doesn't.
  const texts = selected.filter(({ type }) => type === ELEMENT_TEXT).length;
  // After this check and the next, either isSelection is set with two or more objects selected, or
  // exactly one is selected. Merging and its note need more than one text, so they appear only
  // with isSelection.
  if (selected.length === 0 || (isSelection && selected.length < 2)) return null;
  if (!isSelection && selected.length > 1) return 'Unavailable for multiple selections.';
  return (
    <Stack gap={6}>
      {isSelection && <div className="section-heading">Selection</div>}
      <ControlRow name="Alignment" isLarge={isSelection}>
        {alignments.map(([alignment, name, icon]) => (
          <OrvPopper key={alignment} position="bottom center" content={name}>
            <RowButton icon={icon} name={name} onClick={() => dispatch(alignSelected(alignment))} />
          </OrvPopper>
        ))}
      </ControlRow>
      {texts > 1 && texts === selected.length && (
        <Button variant="light" fullWidth onClick={() => dispatch(mergeSelected())}>
          Merge {texts} Text Objects
        </Button>
      )}
      {texts > 1 && (
        <p className="help-text">
          Changing the font or size of any selected text object will apply the change to all {texts} selected
          text objects.
        </p>
      )}
    </Stack>
  );
};

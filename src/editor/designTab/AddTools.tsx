/*
 * Offers the tools that add something to the label: a text button, a drawing toggle, and menus for
 * shapes, images and barcodes. The shape and barcode menus are worked out once, when the module
 * loads, from the tables of object kinds and symbologies, so a new table entry shows up here by
 * itself. Each choice holds a ready action that is dispatched when it is taken.
 */
import { Barcode, Image, Pencil, Shapes, Type } from 'lucide-react';
import { requestAdd } from '../../actions/objects/add';
import { toggleDrawing } from '../../actions/window/drawing';
import { ELEMENT_BARCODE, ELEMENT_TEXT } from '../../model/constants';
import { objectKinds } from '../../model/objectKinds';
import { Barcodes } from '../../render/barcodes/symbologies';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { imageChoices } from './imageChoices';
import { ToolButton } from './ToolButton';
import { ToolMenu } from './ToolMenu';

const shapeChoices = Object.entries(objectKinds)
  .filter(([, { isShape }]) => isShape)
  .map(([type, { title }]) => ({ title, choose: requestAdd({ type }) }));

/**
 * The description serves as the title, which `ToolMenu` also uses as the React key, so two
 * symbologies must not share one.
 */
const barcodeChoices = [...Barcodes].map(([barcodeKey, { desc }]) => ({
  title: desc,
  choose: requestAdd({ type: ELEMENT_BARCODE, payload: { barcodeKey } }),
}));

/** Puts new objects onto the label. */
export const AddTools = ({ disabled }: { disabled: boolean }) => {
  // Drawing is a mode kept in the store, so the button shows as pressed however the mode was
  // switched on.
  const isDrawing = useAppState(({ canvasRecord }) => canvasRecord.present.drawing);
  const { dispatch } = useAppStore();
  return (
    <>
      <ToolButton
        icon={Type}
        title="Text"
        disabled={disabled}
        // A double click means one text, too.
        onClick={({ detail }) => detail < 2 && dispatch(requestAdd({ type: ELEMENT_TEXT }))}
      />
      <ToolButton
        icon={Pencil}
        title="Draw"
        isActive={isDrawing}
        aria-pressed={isDrawing}
        disabled={disabled}
        onClick={() => dispatch(toggleDrawing())}
      />
      <ToolMenu icon={Shapes} title="Shape" disabled={disabled} choices={shapeChoices} />
      <ToolMenu icon={Image} title="Image" disabled={disabled} choices={imageChoices} />
      <ToolMenu icon={Barcode} title="Barcode" disabled={disabled} choices={barcodeChoices} />
    </>
  );
};

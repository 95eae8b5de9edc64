/*
 * Lets the user set a barcode's colour, rotation and anchor. Whether the label prints in colour
 * governs most of it: colour controls and freeform rotation are offered only then. A barcode that
 * is already freeform on a one-colour label gets a warning with a button that turns it back to
 * normal. The rotation menu is exported, so it can also stand without the rest of the form.
 */
import { Alert, Button } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { printsColors } from '../../model/labelForPrinter';
import { FREE_ROTATION } from '../../render/barcodes/barcodeOptions';
import { AnchorDropdown, AnchorTitle } from '../../widgets/AnchorDropdown';
import { useAppState } from '../../widgets/appStore';
import { ControlRow } from '../../widgets/ControlRow';
import { OrvPopper } from '../../widgets/OrvPopper';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import { FillCustomColor } from '../colors/CustomColor';
import { FillForm } from '../colors/FillForm';
import type { ObjectFormProps, SettingsProps } from '../objectPanel';
import styles from './barcode.module.css';

/**
 * The keys are the values stored in config.rotate, and the menu is built from them, so an entry
 * added here also appears there.
 */
const rotations: Readonly<Record<string, string>> = {
  N: 'Normal',
  R: 'Rotate 90°',
  L: 'Rotate -90°',
  I: 'Upside Down',
  [FREE_ROTATION]: 'Freeform',
};

/**
 * A stored value outside the table gives "Unknown" instead of an empty label; R gives "Rotate
 * 90°".
 */
export const textForRotate = (rotate: string): string => rotations[rotate] ?? 'Unknown';

/** A barcode's colour, direction and the side by which it is held. */
export const BarcodeOriginRotationForm = ({ config, change }: ObjectFormProps) => {
  const isColored = useAppState(printsColors);
  return (
    <>
      <ControlRow name="Place">
        {isColored && <FillForm config={config} change={change} />}
        <RotationDropdown config={config} change={change} />
        <AnchorDropdown title={AnchorTitle} config={config} change={change} />
      </ControlRow>
      {config.rotate === FREE_ROTATION && !isColored && (
        <Alert color="red" className={styles.error}>
          Warning: Do not use freeform rotation with one-color printing.
          <Button variant="light" color="red" fullWidth onClick={() => change('rotate', 'N')}>
            Remove Rotation
          </Button>
        </Alert>
      )}
      {isColored && <FillCustomColor config={config} change={change} />}
    </>
  );
};

/**
 * On a one-colour label the freeform entry is left out. If the barcode is freeform all the same,
 * no entry shows as chosen.
 */
export const RotationDropdown = ({ config, change }: SettingsProps) => {
  // Read from the store here as well, so that the menu doesn't rely on its parent to pass it on.
  const isColored = useAppState(printsColors);
  return (
    <PanelMenu name="Rotate" opens="left" staysOpen>
      {Object.keys(rotations)
        .filter((rotate) => rotate !== FREE_ROTATION || isColored)
        .map((rotate) => renderRotationButton(rotate, config, change))}
    </PanelMenu>
  );
};

/**
 * Called as a plain function within map, not rendered as a component, so the element it returns is
 * itself the list item and must carry the key.
 */
const renderRotationButton = (
  rotate: string,
  config: ObjectFormProps['config'],
  change: ObjectFormProps['change'],
) => {
  const isFree = rotate === FREE_ROTATION;
  // This key matters for the fixed rotations, which are returned bare. The freeform entry ends up
  // inside a popper, which carries the same key in its place.
  const choice = (
    <Choice
      key={rotate}
      icon={isFree && <TriangleAlert color="var(--red)" />}
      isChosen={config.rotate === rotate}
      onChoose={() => change('rotate', rotate)}
    >
      {textForRotate(rotate)}
    </Choice>
  );
  // Only freeform goes on to the popper with its warning about print quality.
  if (!isFree) return choice;
  return (
    <OrvPopper
      key={rotate}
      content="Warning: Rotating a barcode can severely reduce quality. Do not use with thermal printers. Only use this option with high-DPI full-color printers."
    >
      {choice}
    </OrvPopper>
  );
};

/*
 * Puts together the panel for a barcode's content: the text field, an error if there is one, then
 * the controls that the config allows. The config decides throughout: columns and segments need
 * their allow flag, while the height shows unless maintainRatio is exactly true. Segments move in
 * steps of two, from 2 to 8.
 */
import { Alert } from '@mantine/core';
import { requestObjectEdit } from '../../actions/objects/textEditing';
import { variableNamesFromString } from '../../model/references';
import { NonPrintableASCII } from '../../render/barcodes/controlCodes';
import { Barcodes } from '../../render/barcodes/symbologies';
import { useAppStore } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { LargeValueField } from '../../widgets/LargeValueField';
import { FieldSlider } from '../../widgets/Slider';
import type { ObjectFormProps } from '../objectPanel';
import { useVariableInsertions } from '../useVariableInsertions';
import { BarcodeChecks } from './BarcodeChecks';
import { BarcodeLists } from './BarcodeLists';
import { BarcodeSizing } from './BarcodeSizing';
import styles from './barcode.module.css';

/**
 * Built once, as the list doesn't depend on the barcode. Each entry inserts a caret and the code's
 * value, the notation that is read when "parse" is ticked; the form therefore offers the list only
 * then.
 */
const controlCodes = NonPrintableASCII.map(({ description, value }) => ({
  text: `${description} (${value})`,
  value: `^${value}`,
}));

/** What a barcode says, and the options that its kind has. */
export const BarcodeForm = ({ object, config, change }: ObjectFormProps) => {
  const { dispatch } = useAppStore();
  const variables = useVariableInsertions();
  // Focus on the text field requests editing of this object and blur ends it, so the two calls
  // have to stay paired. The result of the dispatch is dropped on purpose.
  const edit = (isEditing: boolean) => void dispatch(requestObjectEdit(object.id, isEditing));
  // With a reference in the text, the faulty content may come from a variable's value, so the
  // error then also points to the variables.
  const hasReferences = variableNamesFromString(config.text).length > 0;
  return (
    <>
      <LargeValueField
        field={useField('text')}
        variables={variables}
        onFocus={() => edit(true)}
        onBlur={() => edit(false)}
        otherInsertionTitle="ASCII"
        otherInsertionOptions={config.parse === true ? controlCodes : []}
        sample={Barcodes.get(config.key)?.text}
      />
      {config.error && (
        <Alert color="red" className={styles.error} role="alert">
          {config.error}
          {hasReferences && <div>Check Data Variables</div>}
        </Alert>
      )}
      <BarcodeSizing config={config} change={change} />
      {config.allowColumns && <FieldSlider name="columns" description="Columns" min={1} max={10} step={1} />}
      {config.allowSegments && (
        <FieldSlider name="segments" description="Segments" min={2} max={8} step={2} />
      )}
      {config.maintainRatio !== true && (
        <FieldSlider name="height" description="Height" min={1} max={100} step={1} />
      )}
      <BarcodeChecks config={config} />
      <BarcodeLists config={config} change={change} />
    </>
  );
};

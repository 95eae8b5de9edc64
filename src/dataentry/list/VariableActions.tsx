/*
 * Draws the actions for one variable: copy its reference, put it onto the label as a text or
 * barcode, append it to an existing object, change its kind or rename it. The record decides what
 * is offered: a counter can be neither renamed nor changed in kind, a column of the data can't be
 * renamed, and a change of kind needs the variable to be in use. Changes go through the store, and
 * a rename or a new kind first has pending edits stored.
 */
import { Alert, Button, Menu } from '@mantine/core';
import { Copy } from 'lucide-react';
import { requestAdd } from '../../actions/objects/add';
import { appendText } from '../../actions/objects/canvasObjects';
import { changeVariableKind, changeVariableName } from '../../actions/variables/variables';
import { writeClipboardText } from '../../desktop/window/clipboard';
import { ELEMENT_BARCODE, ELEMENT_TEXT } from '../../model/constants';
import type { VariableRecord } from '../../model/records';
import { referenceTo, variableRecordToCompoundName } from '../../model/references';
import { KIND_PREFIX_SYS, VariableKindsForUserSelection } from '../../model/variableKinds';
import { titleOf } from '../../panels/objectList/ItemTitle';
import { Barcodes } from '../../render/barcodes/symbologies';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { storePendingChanges } from '../../widgets/form/forms';
import { OrvDropHeader } from '../../widgets/OrvDropHeader';
import { OrvPopper } from '../../widgets/OrvPopper';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import { editorOf } from '../editors';
import { AddVariable } from '../newVariables/AddVariable';
import styles from './list.module.css';

/**
 * Spread into the requests for a new text and a new barcode, so that both ask for the added object
 * not to be selected.
 */
const noSelection = { options: { select: false } };

/** What can be done with a variable: put onto the label, made another kind, named anew. */
export const VariableActions = ({ variable }: { variable: VariableRecord }) => {
  const { name, kind, inUse, dataBacked } = variable;
  const { dispatch } = useAppStore();
  /** It counts what its name says: under another one, each label would print the same number. */
  const isCounter = kind === KIND_PREFIX_SYS;
  const compoundName = variableRecordToCompoundName(variable);
  // The same string goes to the clipboard, into new texts and barcodes and onto existing objects,
  // so the variable is referred to alike wherever it lands. The compound name serves the note on
  // deletion.
  const reference = referenceTo(variable);
  return (
    <div className={styles.actions}>
      <OrvPopper content="Copy to Clipboard">
        <Button
          size="md"
          color={dataBacked ? 'green' : 'blue'}
          leftSection={<Copy />}
          onClick={() => writeClipboardText(reference)}
        >
          {reference}
        </Button>
      </OrvPopper>
      <p className="help-text">
        Include this variable in any Text or Barcode object by surrounding the name with curly braces.
      </p>
      <Button
        variant="default"
        onClick={() => dispatch(requestAdd({ type: ELEMENT_TEXT, payload: reference, ...noSelection }))}
      >
        Add as Text
      </Button>
      <AddAsBarcode reference={reference} />
      <AppendToDesign reference={reference} />
      {inUse && !isCounter && <ChangeType variable={variable} />}
      {!dataBacked && !isCounter && (
        <AddVariable
          showType={false}
          buttonText="Rename"
          placeholder="Enter new name..."
          onAdd={async (_kind, newName) => {
            // Pending edits are stored while the old name still exists. The order matters: after
            // the rename they could belong to a name that no variable has any more.
            await dispatch(storePendingChanges());
            await dispatch(changeVariableName(name, newName));
          }}
        />
      )}
      {dataBacked && (
        <Alert color="green" p="sm">
          This variable represents a column in the data. It can not be renamed or deleted.
        </Alert>
      )}
      {inUse && !dataBacked && (
        <Alert color="blue" p="sm">
          To delete this variable, remove all text/barcodes that use {compoundName}.
        </Alert>
      )}
    </div>
  );
};

const AddAsBarcode = ({ reference }: { reference: string }) => {
  const { dispatch } = useAppStore();
  // The key, taken from the `Barcodes` map, decides the symbology. The reference becomes the
  // barcode's text, so the barcode is tied to the variable and not to the value it has now.
  const add = (barcodeKey: string) =>
    dispatch(
      requestAdd({
        type: ELEMENT_BARCODE,
        payload: { barcodeKey, barcodeText: reference },
        ...noSelection,
      }),
    );
  return (
    <PanelMenu name="Add as Barcode">
      <OrvDropHeader>Choose barcode...</OrvDropHeader>
      {[...Barcodes].map(([key, { desc }]) => (
        <Menu.Item key={key} onClick={() => add(key)}>
          {desc}
        </Menu.Item>
      ))}
    </PanelMenu>
  );
};

const AppendToDesign = ({ reference }: { reference: string }) => {
  const { dispatch } = useAppStore();
  const objects = useAppState(({ canvasRecord }) => canvasRecord.present.objects);
  // Texts and barcodes both keep their content in `config.text`, which the menu shows beside the
  // title to tell similar objects apart. When the design has neither, the whole menu is left out
  // instead of opening empty.
  const texts = objects.filter(({ type }) => type === ELEMENT_TEXT || type === ELEMENT_BARCODE);
  if (texts.length === 0) return null;
  return (
    <PanelMenu name="Append to Design" width={280}>
      <OrvDropHeader>Choose design object...</OrvDropHeader>
      {texts.map((object) => (
        <Menu.Item key={object.id} onClick={() => dispatch(appendText(object.id, reference))}>
          <span className={`tag ${styles.object}`}>{titleOf(object)}</span>
          <span className={styles.content}>{object.config.text}</span>
        </Menu.Item>
      ))}
    </PanelMenu>
  );
};

const ChangeType = ({ variable: { name, kind } }: { variable: VariableRecord }) => {
  const { dispatch } = useAppStore();
  // A variable without a kind is compared as if it had the empty key, so choosing that entry for
  // it counts as no change and stops before anything is stored.
  const change = async (newKind: string) => {
    // It would lose its settings for nothing.
    if (newKind === (kind ?? '')) return;
    // Edits still waiting in the form were made for the old kind, so they are stored before the
    // kind and its settings change.
    await dispatch(storePendingChanges());
    await dispatch(changeVariableKind(name, newKind));
  };
  return (
    <PanelMenu name="Change Type">
      <OrvDropHeader>Choose new type...</OrvDropHeader>
      {VariableKindsForUserSelection.map(({ key, name: title }) => {
        // Needs a capitalised name, as JSX takes a lower-case tag for an HTML element.
        const Icon = editorOf(key).icon;
        // The entry with the empty key is never marked as chosen, even when the variable has no
        // kind.
        return (
          <Choice
            key={key}
            icon={<Icon />}
            isChosen={key !== '' && key === kind}
            onChoose={() => change(key)}
          >
            {title}
          </Choice>
        );
      })}
    </PanelMenu>
  );
};

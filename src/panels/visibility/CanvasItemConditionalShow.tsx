/*
 * Tells in words whether an object prints and gathers the controls that change it. With
 * hideOnPrintKey set in config the rule is a condition, shown as two sentences and an input for
 * its parameter; without it the object's hideOnPrint flag decides. Condition settings go through
 * change, while plain hiding and the error mark are dispatched to the store with the object's id.
 */
import { Button, Checkbox, SimpleGrid, Stack } from '@mantine/core';
import { toggleHideOnError, toggleHideOnPrint } from '../../actions/objects/canvasObjects';
import { ELEMENT_BARCODE, ELEMENT_IMAGE_DYNAMIC, ELEMENT_TEXT } from '../../model/constants';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { ObjectFormProps } from '../objectPanel';
import { ConditionControls } from './ConditionControls';
import { ConditionParameter } from './ConditionParameter';
import { conditionOf, sentencesOf } from './condition';
import styles from './visibility.module.css';

interface ConditionalShowProps extends ObjectFormProps {
  /** Also offers to show or hide the object always. */
  readonly hasStandardButtons?: boolean;
}

/** Says when an object is printed, and lets the user change that. */
export const CanvasItemConditionalShow = (props: ConditionalShowProps) => {
  const { object, config, hasStandardButtons = false } = props;
  const hasVariables = useAppState(({ canvasRecord }) => canvasRecord.present.variablesCached.length > 0);
  // A condition needs something to test: the object's own text or a variable. An image in a design
  // without variables gets no condition controls.
  const hasText = object.type === ELEMENT_TEXT || object.type === ELEMENT_BARCODE;
  // The key is looked at before the flag, so an object with a condition shows its sentences
  // whatever hideOnPrint says.
  return (
    <Stack gap={6} w={270}>
      {config.hideOnPrintKey ? (
        <ConditionMessages {...props} />
      ) : object.hideOnPrint ? (
        'Object hidden. Object will not print and can not be moved or selected.'
      ) : (
        'Object shown. Object will print.'
      )}
      {(hasText || hasVariables) && <ConditionControls {...props} hasText={hasText} />}
      {config.hideOnPrintKey && <ConditionParameter {...props} />}
      {hasStandardButtons && <StandardButtons {...props} />}
      {object.type === ELEMENT_IMAGE_DYNAMIC && !object.hideOnPrint && <ErrorButton {...props} />}
    </Stack>
  );
};

/**
 * Spells out both outcomes of the condition, so that the user needn't work out the opposite case.
 */
const ConditionMessages = ({ config, change }: ObjectFormProps) => {
  const { shown, hidden } = sentencesOf(conditionOf(config));
  const isRemoved = config.hiddenUnlessSelected === true;
  return (
    <>
      <div className={styles.shown}>{shown}</div>
      <div className={styles.hidden}>
        {hidden}
        <Checkbox
          mt={8}
          label="Remove hidden from design preview"
          checked={isRemoved}
          onChange={() => change('hiddenUnlessSelected', !isRemoved)}
        />
      </div>
    </>
  );
};

/** The way back from a condition to a plain rule, and from one plain rule to the other. */
const StandardButtons = ({ object, config }: ObjectFormProps) => {
  const { dispatch } = useAppStore();
  // Makes a click handler. Without an argument no wanted state is passed on, while false and true
  // ask for shown and hidden outright.
  const toggle = (hidden?: boolean) => () => dispatch(toggleHideOnPrint(object.id, hidden));
  if (!config.hideOnPrintKey)
    return (
      <Button color={object.hideOnPrint ? 'blue' : 'amber'} onClick={toggle()}>
        {object.hideOnPrint ? 'Always Show' : 'Always Hide'}
      </Button>
    );
  // Under a condition neither plain state is the present one, so both are offered instead of a
  // single switch.
  return (
    <>
      <div className="section-heading">Standard</div>
      <SimpleGrid cols={2} spacing={4}>
        <Button onClick={toggle(false)}>Show</Button>
        <Button color="amber" onClick={toggle(true)}>
          Hide
        </Button>
      </SimpleGrid>
    </>
  );
};

/**
 * Label and color tell what the click will do, not what holds now: while hideOnError is set, the
 * button is blue and says Show Error.
 */
const ErrorButton = ({ object, config }: ObjectFormProps) => {
  const { dispatch } = useAppStore();
  return (
    <OrvPopper
      instantShow
      content="If this object has an error, the error indicator (box with an X) can be hidden on print."
    >
      <Button
        color={config.hideOnError ? 'blue' : 'amber'}
        onClick={() => dispatch(toggleHideOnError(object.id))}
      >
        {config.hideOnError ? 'Show Error' : 'Hide Error'}
      </Button>
    </OrvPopper>
  );
};

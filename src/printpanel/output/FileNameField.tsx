/*
 * Lets the user type a name for saved files and, while the field has focus, pick variables from a
 * popup to put into it. Typing and picking both write the same form field, so the text shown is
 * what is stored.
 */
import { Button, Text, TextInput } from '@mantine/core';
import { MOCK_SAVE_FILENAME } from '../../model/constants';
import { referenceTo } from '../../model/references';
import { useVariables } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './SaveFiles.module.css';

/** The name of saved files, which may refer to variables. Without one each file gets a name of its own. */
export const FileNameField = ({ extension }: { extension: string }) => {
  // The extension is only drawn beside the input and never becomes part of the value: "box" stays
  // "box", not "box.png".
  const { value, change } = useField(MOCK_SAVE_FILENAME);
  const variables = useVariables();
  // A picked variable is appended to the end of the name, wherever the cursor stands. The popup is
  // hoverable so that its buttons can be reached, and is disabled when there are no variables.
  return (
    <OrvPopper
      on="focus"
      hoverable
      disabled={variables.length === 0}
      content={
        <>
          <Text>Enter a filename. Click on a variable to insert into filename:</Text>
          <div className={styles.variables}>
            {variables.map((variable) => (
              <Button
                key={referenceTo(variable)}
                size="xs"
                variant="default"
                onClick={() => change((value ?? '') + referenceTo(variable))}
              >
                {referenceTo(variable)}
              </Button>
            ))}
          </div>
        </>
      }
    >
      <TextInput
        aria-label="File Name"
        placeholder="Random"
        rightSection={extension}
        rightSectionWidth={44}
        value={value ?? ''}
        onChange={({ currentTarget }) => change(currentTarget.value)}
      />
    </OrvPopper>
  );
};

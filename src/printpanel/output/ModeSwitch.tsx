/*
 * Switches between one label on a page and many, and explains the current choice. Four modes lie
 * behind the two options, as each layout has a variant that saves files. The variant offered
 * follows the current mode, and a choice is dispatched through changeMockMode.
 */
import { Button, Text } from '@mantine/core';
import {
  longTextForMockMode,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_PRINT,
  MOCK_MODE_SAVE,
  MOCK_MODE_SHEET,
  textForMockMode,
} from '../../model/constants';
import { isSavingFiles } from '../../model/labelForPrinter';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { Switch } from '../../widgets/Switch';
import { changeMockMode } from './changeMockMode';
import { isMakingFiles, outputMode, withSavingSwitched } from './outputMode';

/** One label on each page, or many. Whether pages are saved as files stays as it is. */
export const ModeSwitch = () => {
  const { dispatch } = useAppStore();
  const mode = useAppState(outputMode);
  const makesFiles = useAppState(isMakingFiles);
  const isSaving = isSavingFiles(mode);
  const change = (wanted: string) => dispatch(changeMockMode(wanted));

  const option = (layout: string, saving: string, savedAs: string, stop: string) => {
    // While saving, each option stands for its saving mode. From MOCK_MODE_SAVE, choosing many
    // labels thus leads to MOCK_MODE_BATCH_PDF; from MOCK_MODE_PRINT it leads to MOCK_MODE_SHEET.
    // This also makes the current mode match one of the values, so the switch can mark it.
    const meant = isSaving ? saving : layout;
    return {
      value: meant,
      face: textForMockMode(layout),
      isSpecial: isSaving,
      help: (
        <>
          <Text>{longTextForMockMode(meant, makesFiles)}</Text>
          {makesFiles && mode === saving && (
            <Button variant="default" fullWidth mt="sm" onClick={() => change(withSavingSwitched[saving]!)}>
              {stop}
            </Button>
          )}
          {makesFiles && mode === layout && (
            <Text c="dimmed" mt="sm">
              To save each {savedAs}, scroll down and click the yellow plus icon.
            </Text>
          )}
        </>
      ),
    };
  };
  // The stop button and the hint about saving appear only in the help of the option that is
  // current.
  return (
    <Switch
      name="Labels on a Page"
      options={[
        option(MOCK_MODE_PRINT, MOCK_MODE_SAVE, 'label as an image', 'Stop Saving Images'),
        option(MOCK_MODE_SHEET, MOCK_MODE_BATCH_PDF, 'page as PDF', 'Stop Saving PDFs'),
      ]}
      current={mode}
      onChoose={change}
    />
  );
};

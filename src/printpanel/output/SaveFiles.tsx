/*
 * Turns the saving of files on or off and, while it is on, asks for the folder and file name. The
 * button in the heading dispatches the counterpart of the current mode from withSavingSwitched, so
 * the page layout survives the switch. Nothing is drawn unless the app makes the files itself.
 */
import { ActionIcon } from '@mantine/core';
import { Plus, X } from 'lucide-react';
import { longTextForMockMode, MOCK_SAVE_LOCATION } from '../../model/constants';
import { isOnPages, isSavingFiles } from '../../model/labelForPrinter';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { DirectorySelector } from '../../widgets/DirectorySelector';
import { useField } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import { changeMockMode } from './changeMockMode';
import { FileNameField } from './FileNameField';
import { isMakingFiles, outputMode, withSavingSwitched } from './outputMode';
import styles from './SaveFiles.module.css';

/** Saves each label as a picture, or each page as a PDF document, into a folder. */
export const SaveFiles = () => {
  const { dispatch } = useAppStore();
  const mode = useAppState(outputMode);
  const { value: folder, change: setFolder } = useField(MOCK_SAVE_LOCATION);
  // This hook runs in each render because the condition is always evaluated. No other hook may be
  // added below the return.
  if (!useAppState(isMakingFiles)) return null;

  const isSaving = isSavingFiles(mode);
  const files = isOnPages(mode) ? 'PDFs' : 'Images';
  // The lookup only knows four modes. The legacy image mode is not among them, but outputMode has
  // already turned it into MOCK_MODE_PRINT.
  const other = withSavingSwitched[mode]!;
  // Describes the mode that a click leads to, not the current one.
  const about = longTextForMockMode(other, true);
  const Icon = isSaving ? X : Plus;
  // While saving, data-off becomes undefined and React leaves the attribute out, so a style can
  // test for its mere presence.
  return (
    <>
      <h3 className={`section-heading ${styles.heading}`} data-off={!isSaving || undefined}>
        <span>Save {files}</span>
        <OrvPopper
          content={isSaving ? `Stop saving ${files === 'PDFs' ? files : 'images'}. ${about}` : about}
        >
          <ActionIcon
            size={22}
            radius="xl"
            variant="filled"
            color="amber"
            aria-label={isSaving ? `Stop Saving ${files}` : `Save ${files}`}
            onClick={() => dispatch(changeMockMode(other))}
          >
            <Icon strokeWidth={2} />
          </ActionIcon>
        </OrvPopper>
      </h3>
      {isSaving && (
        <div className={styles.target}>
          <DirectorySelector
            directory={folder}
            onSelected={setFolder}
            placeholder="Choose Folder..."
            popupContent="Choose a location to save the label files."
            fluid
          />
          <FileNameField extension={isOnPages(mode) ? '.pdf' : '.png'} />
        </div>
      )}
    </>
  );
};

/*
 * Edits the settings of the print log in a modal window. The values come from the state's printLog
 * and each change is dispatched as soon as it is made, so there is no draft to save or throw away:
 * closing only clears the editing flag. The chosen format decides whether the script editor or the
 * fixed header line is shown below it. Enabling the log is a switch of its own, apart from the
 * settings.
 */
import { Button, Code, Group, Modal, SegmentedControl, Stack, Text, TextInput } from '@mantine/core';
import { Printer } from 'lucide-react';
import type { CSSProperties } from 'react';
import {
  enablePrintLog,
  setEditPrintLog,
  setPrintLogFilename,
  setPrintLogFormat,
  setPrintLogJS,
  setPrintLogPath,
} from '../../actions/printers/printLogSettings';
import { ScriptEditor } from '../../dataentry/editors/script/ScriptEditor';
import { pathFromFile } from '../../lib/paths';
import { PrintLogFormatFixed, PrintLogFormatJS } from '../../model/constants';
import { becomesCsv, logNameFault, PRINT_LOG_CSV_HEADER } from '../../printjobs/logFormat';
import { printCopy } from '../../printjobs/printCopy';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { DirectorySelector } from '../../widgets/DirectorySelector';
import { OrvPopper } from '../../widgets/OrvPopper';
import { OpenLogButton } from './OpenLogButton';

/** Where the design logs what it prints, and what it writes there. */
export const PrintLogDialog = () => {
  const { dispatch } = useAppStore();
  // Taken whole, because nearly every part of it is shown; any change to the settings renders the
  // dialog again.
  const printLog = useAppState((state) => state.printLog);
  const { editing, enabled, path, format, js } = printLog;
  // The input is controlled, so it needs a string even while no name is set. An empty name also
  // skips both checks below: it shows neither a fault nor the .csv tag.
  const filename = printLog.filename ?? '';
  // Empty as long as the design has no file. The folder is shown as pathFromFile gives it, seen
  // from the design, and as it is stored where that gives nothing.
  const design = useAppState(({ saved }) => saved?.path ?? '');

  // Test Print is offered only while the log is enabled. The script falls back to an empty string,
  // so the editor can open before anything has been written.
  return (
    <Modal
      opened={editing}
      onClose={() => dispatch(setEditPrintLog(false))}
      title={`Print Log - ${enabled ? 'Enabled' : 'Disabled'}`}
      size={640}
      closeButtonProps={{ 'aria-label': 'Close' }}
    >
      <Stack gap="md">
        <Group grow align="flex-start">
          <div>
            <div className="section-heading">Location</div>
            <DirectorySelector
              directory={path && (pathFromFile(design, path) ?? path)}
              onSelected={(folder) => dispatch(setPrintLogPath(folder))}
              placeholder="Choose Folder..."
              popupContent="Choose a location to save the print log."
              fluid
            />
          </div>
          <div>
            <div className="section-heading">
              Filename <OpenLogButton />
            </div>
            <TextInput
              aria-label="Filename"
              placeholder="Filename"
              value={filename}
              error={filename && logNameFault(filename)}
              rightSection={filename && becomesCsv(filename) ? csvTag : null}
              rightSectionWidth={44}
              rightSectionPointerEvents="all"
              onChange={({ currentTarget }) => dispatch(setPrintLogFilename(currentTarget.value))}
            />
          </div>
        </Group>
        <div>
          <div className="section-heading">Format</div>
          <SegmentedControl
            fullWidth
            value={format}
            data={[
              { value: PrintLogFormatFixed, label: 'Fixed CSV' },
              { value: PrintLogFormatJS, label: 'Custom' },
            ]}
            onChange={(value) => dispatch(setPrintLogFormat(value))}
          />
        </div>
        {format === PrintLogFormatJS ? (
          <div style={{ '--script-width': '100%' } as CSSProperties}>
            <ScriptEditor
              js={js ?? ''}
              change={(text) => dispatch(setPrintLogJS(text))}
              contextLocation="PrintLog"
            />
          </div>
        ) : (
          <Code block>{PRINT_LOG_CSV_HEADER.trim()}</Code>
        )}
        <Group justify="flex-end">
          {enabled && (
            <Button leftSection={<Printer />} onClick={() => dispatch(printCopy())}>
              Test Print
            </Button>
          )}
          <Button
            color={enabled ? 'red' : 'amber'}
            variant={enabled ? 'outline' : 'filled'}
            onClick={() => dispatch(enablePrintLog(!enabled))}
          >
            {enabled ? 'Disable Print Log' : 'Enable Print Log'}
          </Button>
        </Group>
      </Stack>
    </Modal>
  );
};

/**
 * Stands below the component but is ready in time, since the component reads it only when it
 * renders, after the module has run. The tabIndex lets the keyboard reach the hint, too.
 */
const csvTag = (
  <OrvPopper position="top right" content="Automatically saved as a CSV file if no extension is defined.">
    <Text c="dimmed" tabIndex={0}>
      .csv
    </Text>
  </OrvPopper>
);

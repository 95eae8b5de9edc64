/*
 * Asks for the defaults of new designs before a printer becomes the default one. Answers live in
 * the desk's proposal and not in this component: each choice writes a changed copy back, and the
 * next render reads it. Color and DPI are asked only where the printer's record doesn't settle
 * them. Accepting stores the printer and the answers, closes the modal and then goes on with what
 * the user had begun.
 */
import { Button, Group, Text } from '@mantine/core';
import { ArrowRight, Star } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { setDefaultPrinter } from '../../actions/window/defaultPrinter';
import { setSetting } from '../../actions/window/settings';
import {
  COLOR_MODE,
  COLOR_MODE_1C,
  COLOR_MODE_FULL,
  DPI_203,
  DPI_300,
  DPI_600,
  DPI_1200,
  DPI_MODE,
  THERMAL_MODE,
} from '../../model/constants';
import { useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { SettingsText } from '../settings/SettingsText';
import styles from './DefaultPrinterModal.module.css';
import type { PrinterDesk, Proposal } from './usePrinterDesk';

/** Shows what new designs take over from the printer, asks what it can't tell, and makes it the default. */
export const ProposedPrinter = ({ desk, proposal }: { desk: PrinterDesk; proposal: Proposal }) => {
  const { dispatch } = useAppStore();
  // Points to "Set Default", which the effect below focuses once, when the question first appears.
  const button = useRef<HTMLButtonElement>(null);
  // The button that led here is gone, and the focus with it.
  useEffect(() => button.current?.focus(), []);
  const { proposedDefaultPrinter, nextStep } = proposal;
  // For system and network printers the record holds just id, name and config, so it has no DPI
  // and the question is asked. USB printers bring their full record.
  const { record } = proposedDefaultPrinter;
  // May be empty, as may the DPI; then neither choice is highlighted and accepting leaves that
  // setting as it was.
  const colorMode = proposal[COLOR_MODE];
  const dpi = proposal[DPI_MODE];
  // Copies the whole proposal, so one answer doesn't drop the other: picking 300 DPI after Full
  // Color keeps both, along with the printer and the next step.
  const change = (changes: Partial<Proposal>) => desk.setProposal({ ...proposal, ...changes });
  // Everything used here was read during the render, so clearing the desk's proposal midway
  // doesn't lose the answers or the next step. Cancel only clears the proposal: it stores nothing
  // and doesn't run the next step.
  const accept = () => {
    dispatch(setDefaultPrinter(record));
    desk.setProposal(null);
    // The setting is a boolean: COLOR_MODE_FULL stores true and black and white stores false. The
    // check comes first because an unanswered question would otherwise be stored as false.
    if (colorMode) dispatch(setSetting('fullColor', colorMode === COLOR_MODE_FULL));
    if (dpi) dispatch(setSetting('defaultDPI', dpi));
    // Comes last, after the printer and the settings have been dispatched. It is missing when the
    // user wasn't on the way to anything else.
    nextStep?.();
  };
  // Each of the two items either states what is known or asks for it. A thermal printer gets no
  // choice of color, and a DPI in the record is shown as fixed.
  return (
    <div className={styles.question}>
      <h3>New Document Defaults...</h3>
      <ul>
        {record.defaultConfig?.[THERMAL_MODE] ? (
          <Item title="1-Color Printing">
            This is a thermal printer and is capable of printing a single color. The default "ink" color is
            black.
          </Item>
        ) : (
          <Item title="What kind of printer is this?">
            <Choices>
              <Choice
                color="gray.9"
                isChosen={colorMode === COLOR_MODE_1C}
                choose={() => change({ [COLOR_MODE]: COLOR_MODE_1C })}
              >
                Black and White
              </Choice>
              <Choice
                color="blue"
                isChosen={colorMode === COLOR_MODE_FULL}
                choose={() => change({ [COLOR_MODE]: COLOR_MODE_FULL })}
              >
                Full Color
              </Choice>
            </Choices>
          </Item>
        )}
        {record.dpi ? (
          <Item
            title={
              <>
                DPI <ArrowRight /> {record.dpi}
              </>
            }
          >
            Dots per inch is the quality of the print. A higher number means better quality. All printers have
            a fixed number of dots.
          </Item>
        ) : (
          <Item title="What is the DPI of this printer?">
            This means "dots per inch" and a higher number means more quality. The default of 300 DPI is a
            good choice for most inkjet and laser printers.
            <p>
              <b>Thermal Printers:</b> Double-check with the manufacturer website. The "wrong" DPI will
              decrease print quality and may blur barcodes.
            </p>
            <Choices>
              {resolutions.map(({ value, help }) => (
                <OrvPopper
                  key={value}
                  position="bottom center"
                  content={help.length === 1 ? help[0] : help.map((line) => <Text key={line}>{line}</Text>)}
                >
                  <Choice
                    color={colorMode === COLOR_MODE_1C ? 'gray.9' : 'blue'}
                    isChosen={dpi === value}
                    choose={() => change({ [DPI_MODE]: value })}
                  >
                    {value}
                  </Choice>
                </OrvPopper>
              ))}
            </Choices>
          </Item>
        )}
      </ul>
      <Group gap={8} justify="flex-end" mt={8}>
        <Button variant="default" onClick={() => desk.setProposal(null)}>
          Cancel
        </Button>
        <OrvPopper position="top right" content={`These options can be adjusted in ${SettingsText}.`}>
          <Button ref={button} data-autofocus color="amber" leftSection={<Star />} onClick={accept}>
            Set Default
          </Button>
        </OrvPopper>
      </Group>
    </div>
  );
};

/**
 * The value is the stored setting, the caption and the React key at once. A single help line is
 * shown as it is; several become paragraphs keyed by their own text, so the lines of one entry
 * must differ.
 */
const resolutions = [
  {
    value: DPI_203,
    help: ["Use for thermal printers such as ROLLO and Zebra. Search the manufacturer's website to be sure."],
  },
  {
    value: DPI_300,
    help: [
      'This is a good default for most inkjet and laser printers.',
      "Use for thermal printers such as DYMO and Brother and some Zebra printers. Search the manufacturer's website to be sure.",
    ],
  },
  {
    value: DPI_600,
    help: ['Use this when quality is a high priority. This setting will decrease print speed.'],
  },
  {
    value: DPI_1200,
    help: [
      'Use this when quality is the highest priority. This setting will significantly decrease print speed.',
    ],
  },
];

/**
 * Renders a list item, so it belongs directly inside the list of the question.
 */
const Item = ({ title, children }: { title: ReactNode; children: ReactNode }) => (
  <li>
    <h4>{title}</h4>
    {children}
  </li>
);

/**
 * Lays answers out in a row. It doesn't know which one is chosen; each Choice is told by its
 * parent.
 */
const Choices = ({ children }: { children: ReactNode }) => (
  <Group gap={8} mt={8}>
    {children}
  </Group>
);

interface ChoiceProps {
  /**
   * Used only while the answer is chosen; the others are gray.
   */
  readonly color: string;
  readonly isChosen: boolean;
  /**
   * Runs on each click, also on the chosen answer, so an answer can be changed but not taken back.
   * It is set after the spread props and therefore replaces a click handler handed in by a popup.
   */
  readonly choose: () => void;
  readonly children: ReactNode;
}

/** A popup's trigger is given event handlers, which it passes on. */
const Choice = ({ color, isChosen, choose, ...button }: ChoiceProps) => (
  <Button
    {...button}
    aria-pressed={isChosen}
    color={isChosen ? color : 'gray'}
    variant={isChosen ? 'filled' : 'default'}
    onClick={choose}
  />
);

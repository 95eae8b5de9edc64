/*
 * Lays out the settings in two columns of titled boxes. Each checkbox reads and writes its setting
 * through the store by itself, so the page passes it just the key and texts. The page reads the
 * settings for the rest: the default printer and DPI, which are only shown here, the locale, and
 * the state of the MQTT and HTTP servers. A server's addresses appear while it is enabled and has
 * no error.
 */
import { Group, SimpleGrid } from '@mantine/core';
import type { ReactNode } from 'react';
import { setSetting } from '../../actions/window/settings';
import {
  PRINTER_IGNORE_MISSING,
  PRINTER_SOURCE_NETWORK_IPP,
  PRINTER_SOURCE_SHOW_HINTS,
  PRINTER_SOURCE_SYSTEM,
  PRINTER_SOURCE_USB,
  RESTORE_WINDOW_SIZE,
  SHOW_DIMENSIONS,
} from '../../model/constants';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { DefaultStar } from '../DefaultStar';
import { ServerFault } from '../ServerFault';
import { defaultPrinterName } from './defaultPrinterName';
import { Integrations } from './Integrations';
import { ListeningAddresses } from './ListeningAddresses';
import { LocaleDropdown } from './LocaleDropdown';
import { SettingCheckbox } from './SettingCheckbox';
import styles from './SettingsPage.module.css';

/** Every setting of the application. Each change holds at once, in all windows. */
export const SettingsPage = () => {
  // Taken whole, since the page needs several fields of it: the printer, the DPI, the locale, and
  // for each server its switch, error and port.
  const settings = useAppState((state) => state.settings);
  // Needed for the locale alone, because the dropdown only reports a choice and stores nothing.
  const { dispatch } = useAppStore();
  // Snap to Grid is kept as a number: -1 when ticked and 0 when not. The checkbox counts any value
  // but 0 as ticked, so a stored 10 would show a tick, the next click would store 0 and the one
  // after it -1. A default DPI of 0 or null reads "None".
  return (
    <SimpleGrid cols={2} spacing={32}>
      <div>
        <Box title="New Document Defaults">
          <p>
            <b>Printer:</b> <DefaultPrinter stored={settings.defaultPrinter} />
          </p>
          <p>
            <b>DPI: </b>
            {settings.defaultDPI || 'None'}
          </p>
          <SettingCheckbox of="fullColor" label="Full color" />
          <SettingCheckbox of="metric" label="Metric measurements" />
          <SettingCheckbox of="rulerEnabled" label="Ruler" />
          <Group gap={24}>
            <SettingCheckbox of="showGrid" label="Show Grid" />
            <SettingCheckbox of="snapToGrid" label="Snap to Grid" on={-1} off={0} />
          </Group>
          <SettingCheckbox of={SHOW_DIMENSIONS} label="Show Object Dimensions" />
        </Box>
        <Box title="Integrations">
          <SettingCheckbox of="mqttEnabled" label="Enable MQTT" />
          {settings.mqttEnabled && !settings.mqttError && <ListeningAddresses port={settings.mqttPort} />}
          <ServerFault of="MQTT" />
          <SettingCheckbox of="httpEnabled" label="Enable HTTP" />
          {settings.httpEnabled && !settings.httpError && <ListeningAddresses port={settings.httpPort} />}
          <ServerFault of="HTTP" />
          <Integrations />
        </Box>
      </div>
      <div>
        <Box title="Printer Sources">
          <p>Unused printer sources may be disabled.</p>
          <SettingCheckbox
            of={PRINTER_SOURCE_USB}
            label="USB Thermal Printers"
            hint="Tavrel has built-in support for common USB Thermal Printers."
          />
          <SettingCheckbox
            of={PRINTER_SOURCE_SYSTEM}
            label="System Printers"
            hint="Tavrel can send PDFs to system printers that are installed via standard drivers."
          />
          <SettingCheckbox
            of={PRINTER_SOURCE_NETWORK_IPP}
            label="Network Printers"
            hint="Tavrel can send jobs to printers that support AirPrint and advertise themselves using MDNS/IPP."
          />
          <SettingCheckbox
            of={PRINTER_SOURCE_SHOW_HINTS}
            label="Show Hints"
            hint="Conflicts can happen if you have both USB Thermal Printers and System Printers enabled. If you have issues, try disabling one of these printer sources."
          />
          <SettingCheckbox of={PRINTER_IGNORE_MISSING} label="Ignore Missing Printers" />
        </Box>
        <Box title="Other">
          <LocaleDropdown
            locale={settings.locale}
            onChange={(locale) => dispatch(setSetting('locale', locale))}
          />
          <SettingCheckbox of="trackUsage" label="Send usage data to app developers" />
          <SettingCheckbox
            of={RESTORE_WINDOW_SIZE}
            label="Restore saved window locations"
            hint="Tavrel will restore the window placement and zoom location of the saved design."
          />
        </Box>
      </div>
    </SimpleGrid>
  );
};

/**
 * The heading's class is a global one, while the frame's comes from this page's own styles.
 */
const Box = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.box}>
    <h3 className="section-heading">{title}</h3>
    {children}
  </section>
);

/**
 * Returns a fragment, because it stands in the middle of a paragraph.
 */
const DefaultPrinter = ({ stored }: { stored: string | null }) => {
  // The star marks a real printer only. Null, or a record without a name, gives "None", and text
  // that can't be parsed gives "Error", both with isPrinter false.
  const { name, isPrinter } = defaultPrinterName(stored);
  return (
    <>
      {isPrinter && <DefaultStar />}
      {name}
    </>
  );
};

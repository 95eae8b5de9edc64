import { fileFailure } from '../../desktop/main/fileFailure';
import type { Bounds } from '../../desktop/types';
import { UPDATE_ADDRESS } from '../../lib/identity';
import type { Values } from '../../lib/values';
import { type AppIntegrationRecord, type DocumentsMeta, SettingsRecord } from '../../model/records';
import { serverPorts } from '../../remote/main/ports';
import { type ReadSettings, readSettingsFile, writeSettingsFile } from './settingsFile';

/** Everything that the settings file holds, under these names. */
interface StoredSettings extends SettingsRecord {
  /** The locale of the desktop that started the program last: services that start it later have none. */
  readonly desktopLocale: string;
  readonly recentDocs: readonly string[];
  readonly recentDocsMeta: DocumentsMeta;
  readonly pinnedDocs: readonly string[];
  readonly pinnedDocsMeta: DocumentsMeta;
  /** Where the user last had the Home window. */
  readonly homeBounds: Bounds | null;
  readonly trackerId: string;
  /** Address of the list of releases, where it is another one than the maker's. */
  readonly updateAddress: string;
  /** Folders that the user chose for the files of designs, each with the designs that may replace files there. */
  readonly outputFolders: Readonly<Record<string, readonly string[]>>;
  /** Printer id to the user's settings for that printer. */
  readonly printerSettings: Readonly<Record<string, Values>>;
  /** Address of the service that sets integrations up. */
  readonly integrationService: string;
  /** Address of the push service that integrations speak through, such as mqtts://HOST. */
  readonly pushService: string;
  /** By client id. */
  readonly integrations: Readonly<Record<string, AppIntegrationRecord>>;
}

/** The settings file. Every change is on the disk before the call returns. */
export class SettingsStore {
  /** Called when the file can't be written; the settings then last until the program ends. */
  onSaveError: (error: Error) => void = (error) => console.error(`settings: ${error.message}`);
  /** What the servers for other programs wait for. */
  readonly serverFaults: Record<'httpError' | 'mqttError', string | null> = {
    httpError: null,
    mqttError: null,
  };
  private readonly file: ReadSettings;
  private readonly defaults: StoredSettings;
  /** Keeps fields that this version doesn't know. */
  private stored: Values;

  constructor(
    private readonly path: string,
    /** Null without a desktop. */
    desktopLocale: string | null,
    computerLocale = 'en',
  ) {
    this.file = readSettingsFile(path);
    this.stored = this.file.stored;
    const locale = desktopLocale ?? (this.stored.desktopLocale || computerLocale);
    this.defaults = {
      ...SettingsRecord({ locale, eulaAcceptedTs: 0 }),
      desktopLocale: '',
      recentDocs: [],
      recentDocsMeta: {},
      pinnedDocs: [],
      pinnedDocsMeta: {},
      homeBounds: null,
      trackerId: '',
      updateAddress: UPDATE_ADDRESS,
      outputFolders: {},
      printerSettings: {},
      integrationService: '',
      pushService: '',
      integrations: {},
    };
    if (desktopLocale && this.stored.desktopLocale !== desktopLocale) this.store({ desktopLocale });
  }

  /** What was wrong with the file when the program started. */
  get fault(): string | undefined {
    return this.file.fault;
  }

  /** The stored value, null included, else the default. */
  settingValue<K extends keyof StoredSettings>(key: K): StoredSettings[K] {
    const value = this.stored[key];
    const isRead = key === 'eulaAcceptedTs' || hasShapeOf(this.defaults[key], value);
    return value === undefined || !isRead ? this.defaults[key] : value;
  }

  /** The settings that every window holds. */
  settingsSnapshot(): SettingsRecord {
    const values = Object.keys(SettingsRecord.defaults).map((key) => [
      key,
      this.settingValue(key as keyof SettingsRecord),
    ]);
    return {
      ...SettingsRecord(Object.fromEntries(values)),
      ...this.serverFaults,
      ...serverPorts(),
      googleApiTokens: null,
    };
  }

  store(changes: Partial<StoredSettings>): void {
    this.stored = { ...this.stored, ...changes };
    if (this.file.isUnread) return;
    try {
      writeSettingsFile(this.path, JSON.stringify(this.stored, null, 2));
    } catch (error) {
      this.onSaveError(fileFailure(error as Error, this.path));
    }
  }
}

/** Settings are read without further questions, so a stored value must be of the default's kind. */
const hasShapeOf = (sample: unknown, value: unknown): boolean => {
  if (sample === null) return true;
  if (typeof sample !== 'object') return value === null || typeof value === typeof sample;
  if (Array.isArray(sample)) return Array.isArray(value) && value.every((item) => typeof item === 'string');
  return typeof value === 'object' && value !== null && !Array.isArray(value);
};

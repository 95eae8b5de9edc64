/*
 * Replaces the three secrets of each record and passes the other fields on: null for the windows,
 * encrypted text for the settings file, plain text again at the next start. The three ways share
 * `mapSecrets` and differ in the function they give it. The prefix tells encrypted secrets from
 * plain ones, so both can stand in the same records.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { AppIntegrationRecord } from '../../../model/records';
import type { Integrations } from './integrationManager';

// The settings file holds the integrations, with their secrets encrypted.

const SECRETS = ['setup', 'otp', 'token'] as const;
const PREFIX = 'encrypted:';

/** What windows see of the integrations. */
export const withoutSecrets = (records: Integrations): Integrations => mapSecrets(records, () => null);

export const protectIntegrations = (records: Integrations, key: Buffer): Integrations =>
  mapSecrets(records, (secret) => encrypted(secret, key));

export const hasEncryptedSecrets = (records: Integrations): boolean =>
  Object.values(records).some((record) => SECRETS.some((name) => isEncrypted(record[name])));

/** A secret that can't be read is lost; one that an older version stored as it is stays. */
export const revealIntegrations = (records: Integrations, key: Buffer): Integrations =>
  mapSecrets(records, (secret) => {
    try {
      return isEncrypted(secret) ? decrypted(secret.slice(PREFIX.length), key) : secret;
    } catch (error) {
      console.error(`revealIntegrations: ${(error as Error).message}`);
      return null;
    }
  });

const isEncrypted = (secret: unknown): boolean => typeof secret === 'string' && secret.startsWith(PREFIX);

const mapSecrets = (records: Integrations, change: (secret: string) => string | null): Integrations =>
  Object.fromEntries(
    Object.entries(records).map(([id, record]) => {
      const secrets = SECRETS.map((name) => {
        const secret = record[name];
        // A missing secret becomes null and never reaches `change`.
        return [name, typeof secret === 'string' ? change(secret) : null];
      });
      return [id, AppIntegrationRecord({ ...record, ...Object.fromEntries(secrets) })];
    }),
  );

const encrypted = (text: string, key: Buffer): string => {
  // AES-GCM must not get the same 12 bytes twice under one key, so each secret has fresh ones.
  const start = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', key, start);
  const data = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  // 12 bytes of start, 16 of tag, then the data: 'abc' gives 31 bytes, or 44 characters after the
  // prefix. `decrypted` cuts at 12 and 28.
  return PREFIX + Buffer.concat([start, cipher.getAuthTag(), data]).toString('base64');
};

const decrypted = (text: string, key: Buffer): string => {
  const bytes = Buffer.from(text, 'base64');
  const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, 12));
  decipher.setAuthTag(bytes.subarray(12, 28));
  // `final` throws if the key or a byte is wrong, so no altered text is returned.
  return Buffer.concat([decipher.update(bytes.subarray(28)), decipher.final()]).toString('utf8');
};

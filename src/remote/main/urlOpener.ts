/*
 * Sorts the application's links by their prefix and carries them out. A batch is turned into
 * single print links that go through the same handler again, so both kinds share one path: read
 * the link, resolve its design, check the file, queue the payload. A failure to read or print is
 * shown in a box and answered with false, or thrown if the caller asks for that.
 */
import { resolve } from 'node:path';
import { websitePage } from '../../lib/links';
import { SheetURLPrefix } from '../../model/sheets';
import type { CommandPayload } from '../command';
import { BatchURLPrefix, ParseURLToPayload, PrintURLPrefix } from '../printLink';
import { base64Payload } from './batchPayload';
import { LINK_REFERENCE } from './command';
import type { CommandRoad } from './commandRoad';
import { newRequestRef } from './requestRef';

export const LinkPrefix = 'tavrel://';
const IntegrationURLPrefix = 'tavrel://integration/client/';
const SetupURLPrefix = 'tavrel://setup/';
const WebsiteURLPrefix = 'tavrel://url/';

interface LinkOptions {
  /** Failures are thrown instead of shown. */
  readonly rethrow?: boolean;
  /** Where the link was written or typed: files that it names without a folder of their own lie there. */
  readonly folder?: string;
}

export interface LinkHost {
  showErrorBox(title: string, text: string): void;
  /** Opens a new design with the page layout that a link holds. */
  openPageLayout(payload: string): void;
  openExternal(address: string): void;
  /** Connects another system with the secret that a link holds. */
  setUpIntegration(token: string): void;
}

/** Carries out one of the application's links; answers whether it printed or opened something. */
export type HandleURL = (link: string, options?: LinkOptions) => boolean;

export const makeHandleURL = (road: CommandRoad, host: LinkHost): HandleURL => {
  const handleURL: HandleURL = (link, options = {}) => {
    if (!link.startsWith(LinkPrefix)) return false;
    road.sendMQTTStatus(`handleURL url:${withoutToken(link)}`);
    // Gives "" when nothing follows the prefix and null for another prefix, so the results are
    // compared with null and not just tested for truth.
    const after = (prefix: string) => (link.startsWith(prefix) ? link.slice(prefix.length) : null);

    const batch = after(BatchURLPrefix);
    if (batch !== null) return printBatch(batch, options);
    if (link.startsWith(PrintURLPrefix)) return print(link, options);
    const layout = after(SheetURLPrefix);
    if (layout !== null) {
      console.info('MAIN: open new doc with sheet');
      host.openPageLayout(layout);
      return true;
    }
    // Links of these three kinds are carried out and still answer false, as does a link with an
    // unknown prefix.
    const token = after(IntegrationURLPrefix);
    if (token !== null) host.setUpIntegration(token);
    const setup = after(SetupURLPrefix);
    if (setup !== null) host.openExternal(websitePage(`setup/${setup}`));
    const page = after(WebsiteURLPrefix);
    if (page !== null) host.openExternal(websitePage(page));
    return false;
  };

  const printBatch = (payload: string, options: LinkOptions): boolean => {
    let commands: readonly unknown[];
    try {
      commands = base64Payload(payload);
    } catch (error) {
      if (options.rethrow) throw error;
      host.showErrorBox('Printing Error', 'Tavrel could not read the print commands of the link.');
      return false;
    }
    // Stops at the first command that fails: if the second of three does, the first stays queued
    // and the third is not tried. An empty list answers true.
    return commands.every((command) => {
      const query = new URLSearchParams();
      // URLSearchParams also escapes quotes and "&", so "R&D" travels as R%26D and can't end its
      // value early.
      for (const [name, value] of Object.entries(command ?? {})) query.append(name, String(value));
      return handleURL(`${PrintURLPrefix}?${query}`, options);
    });
  };

  const print = (link: string, { rethrow, folder }: LinkOptions): boolean => {
    const fail = (title: string, text: string, error: unknown = new Error(text)): boolean => {
      if (rethrow) throw error;
      host.showErrorBox(title, text);
      return false;
    };
    let payload: CommandPayload | null;
    // Throws for letters of another character set, such as %FC, with a message fit to show. For
    // other unreadable links it gives null and only logs the reason.
    try {
      payload = ParseURLToPayload(link);
    } catch (error) {
      return fail('Invalid Tavrel print URL', (error as Error).message, error);
    }
    if (!payload) {
      console.error('UrlOpener handleURL invalid print URL (null payload)');
      return fail('Invalid Tavrel print URL', invalidPrintUrlText(link));
    }
    try {
      if (payload.design) payload = road.resolveDesign(payload);
    } catch (error) {
      return fail('Printing Error', (error as Error).message, error);
    }
    // Read only now, because resolveDesign may have replaced the payload.
    const { file } = payload;
    if (typeof file !== 'string' || !file)
      return fail(
        'Printing Error',
        `The link names no design to print. Add design= and the name of a pinned one, or file= and a path.\n\n${link}`,
      );
    // A relative file is joined to the folder, an absolute one stays as it is. The new reference
    // comes last, so it replaces one that the link brings.
    road.queuePayload(
      { ...payload, file: folder ? resolve(folder, file) : file, requestRef: newRequestRef(LINK_REFERENCE) },
      'link',
    );
    return true;
  };

  return handleURL;
};

/**
 * The status goes out to MQTT clients, who must not get the secret.
 */
const withoutToken = (link: string): string =>
  link.startsWith(IntegrationURLPrefix) ? `${IntegrationURLPrefix}...` : link;

const invalidPrintUrlText = (link: string): string => {
  const parts = ['Tavrel could not parse the print command.'];
  if (URL.canParse(link)) {
    const { searchParams } = new URL(link);
    const variables = searchParams.get('variables');
    const file = searchParams.get('file');
    parts.push(
      variables ? `Received variables: ${variables}` : 'The command did not include a "variables" parameter.',
    );
    if (file) parts.push(`Requested file: ${file}`);
  }
  parts.push(`Original command:\n  ${link}`);
  return parts.join('\n\n');
};

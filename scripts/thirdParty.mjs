import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './ensure.mjs';

const moduleName = 'virtual:third-party';

/** Gives the page the licences of what the application is made of, as the module "virtual:third-party". */
export const thirdParty = () => ({
  name: 'third-party',
  resolveId: (id) => (id === moduleName ? `\0${id}` : undefined),
  load: (id) => {
    if (id !== `\0${moduleName}`) return;
    const packages = shippedPackages();
    const texts = { licensesMarkdown: licenseTexts(packages), depsMarkdown: packageTree(packages) };
    return Object.entries(texts)
      .map(([name, text]) => `export const ${name} = ${JSON.stringify(text)};`)
      .join('\n');
  },
});

const modules = join(root, 'node_modules');

const fontPackages = ['source-sans-pro', 'noto-sans-sc', 'noto-sans-jp', 'noto-sans-kr', 'inconsolata'];

/** The licence of the fonts that come with the application, headed by the notice of each. */
export const fontLicense = () => {
  const texts = fontPackages
    .map((name) => join(modules, '@expo-google-fonts', name, 'LICENSE_FONT'))
    .filter((file) => existsSync(file))
    .map((file) => readFileSync(file, 'utf8'));
  const notices = new Set(texts.map((text) => text.split('\n', 1)[0]));
  // The package of this font has no licence with it; the notice stands in the font itself.
  notices.add(
    'Copyright 2010-2018 Adobe Systems Incorporated (http://www.adobe.com/), with Reserved Font Name ‘Source’',
  );
  return [...notices, ...texts[0].split('\n').slice(1)].join('\n');
};

const packageText = (file) => () =>
  existsSync(join(modules, file)) ? readFileSync(join(modules, file), 'utf8') : '';

/** Licences of parts inside a package, and one that a package names but leaves out. */
const furtherTexts = {
  'OFL-1.1': fontLicense,
  Zlib: packageText('pako/lib/zlib/README'),
  'LGPL-2.1': packageText('usb/libusb/COPYING'),
  WTFPL: packageText('utf8-byte-length/LICENSE.WTFPL.txt'),
  'Parts of wasm-vips': packageText('wasm-vips/THIRD-PARTY-NOTICES.md'),
};

const shippedPackages = () => {
  const lock = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8'));
  // The fonts are only copied into the build, but they are shipped.
  const isShipped = ([path, { dev }]) => path && (!dev || path.includes('@expo-google-fonts'));
  return Object.entries(lock.packages)
    .filter((entry) => isShipped(entry) && existsSync(join(root, entry[0], 'package.json')))
    .map(([path]) => readPackage(join(root, path)))
    .sort((a, b) => a.title.localeCompare(b.title));
};

const readPackage = (folder) => {
  const about = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  const { name, version, license = 'MIT', repository = '', author = '', homepage } = about;
  const [, publisher, email] = /^([^<(]*)(?:<([^>]*)>)?/.exec(typeof author === 'string' ? author : '');
  const files = readdirSync(folder).filter((file) => /^(licen[sc]e|copying)(?!_font)/i.test(file));
  const [main, ...ofParts] = license.replace(/^\((.*)\)$/, '$1').split(' AND ');
  const unknown = ofParts.find((kind) => !furtherTexts[kind]);
  if (unknown) throw new Error(`${name} has parts under ${unknown}: add the text to scripts/thirdParty.mjs`);
  return {
    title: `${name}@${version}`,
    // Of several licences to choose from, the one that most others have too.
    license: /MIT|ISC/.exec(license.includes(' OR ') ? license : '')?.[0] ?? main,
    texts: files.map((file) => readFileSync(join(folder, file), 'utf8')),
    details: {
      licenses: license,
      repository: (repository.url ?? repository).replace(/^git\+/, ''),
      publisher: (author.name ?? publisher).trim(),
      email: author.email ?? email,
      url: homepage,
    },
  };
};

/** Each licence once, headed by the copyright notices of all packages under it. */
const licenseTexts = (packages) => {
  const kinds = [...new Set(packages.map(({ license }) => license))].filter((kind) => !furtherTexts[kind]);
  const sections = kinds.map((kind) => {
    const texts = packages.filter(({ license }) => license === kind).flatMap((one) => one.texts);
    const notices = new Set(texts.flatMap((text) => text.match(noticeLine) ?? []).map((line) => line.trim()));
    const [text = ''] = texts;
    const paragraphs = text.replace(noticeLine, '').split(/\n\s*\n/);
    return `<h1>${html(kind)}</h1><p>${[...notices].map(html).join('<br>')}</p>${paragraphs.map((one) => `<p>${html(one)}</p>`).join('')}`;
  });
  const further = Object.entries(furtherTexts)
    .map(([title, text]) => [title, text()])
    .filter(([, text]) => text)
    .map(([title, text]) => `<h1>${title}</h1><pre>${html(text)}</pre>`);
  return [...sections, ...further].join('');
};

const noticeLine = /^[ \t]*(?:copyright\b|\(c\)|©).*\d{4}.*$/gim;

const packageTree = (packages) => {
  const entries = packages.map(({ title, details }, index) => {
    const isLast = index === packages.length - 1;
    const known = Object.entries(details).filter(([, value]) => value);
    const lines = known.map(
      ([name, value], at) =>
        `${isLast ? ' ' : '│'}  ${at === known.length - 1 ? '└' : '├'}─ ${name}: ${value}`,
    );
    return [`${isLast ? '└' : '├'}─ ${title}`, ...lines].join('\n');
  });
  return `<pre>${html(entries.join('\n'))}</pre>`;
};

const html = (text) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

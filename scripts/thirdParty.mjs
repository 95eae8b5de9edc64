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

/** Licences of parts inside a package, and one that a package names but leaves out. */
const furtherTexts = {
  'LGPL-2.1': 'usb/libusb/COPYING',
  WTFPL: 'utf8-byte-length/LICENSE.WTFPL.txt',
  'Parts of wasm-vips': 'wasm-vips/THIRD-PARTY-NOTICES.md',
};

const modules = join(root, 'node_modules');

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
  const files = readdirSync(folder).filter((file) => /^(licen[sc]e|copying)/i.test(file));
  return {
    title: `${name}@${version}`,
    // Of several licences to choose from, the one that most others have too.
    license: /MIT|ISC/.exec(license.includes(' OR ') ? license : '')?.[0] ?? license,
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
    .filter(([, file]) => existsSync(join(modules, file)))
    .map(([title, file]) => `<h1>${title}</h1><pre>${html(readFileSync(join(modules, file), 'utf8'))}</pre>`);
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

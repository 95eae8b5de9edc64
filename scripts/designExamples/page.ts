import { callMain } from '../../src/desktop/window/channel';
import { fileUrl } from '../../src/desktop/window/files';
import { startDesktopPage } from '../../src/desktop/window/start';
import { Designer } from './designer';

const hello = async () => {
  const design = new Designer({ widthMeasure: '2.625', heightMeasure: '1' });
  design.text('Hello', { x: 0.08, y: 0.06, width: 2.46, points: 18 });
  await design.barcode('BARCODE_CODE128', 'TAVREL-0001', { x: 1.3125, y: 0.66 });
  return design.finish('hello.tqc');
};

const examples = { hello };

const buildAll = async () => {
  const { fonts } = (await callMain('plan', null)) as { fonts: Record<string, string> };
  for (const [id, path] of Object.entries(fonts))
    document.fonts.add(await new FontFace(id, `url("${fileUrl(path)}")`).load());
  for (const [name, build] of Object.entries(examples))
    await callMain('example', { name, ...(await build()) });
};

startDesktopPage();
buildAll().then(
  () => callMain('done', null),
  (error) => callMain('done', `${error?.stack ?? error}`),
);

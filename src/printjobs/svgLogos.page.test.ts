/*
 * Checks that SVG logos come out on paper as large as the panel says, whatever way the file states
 * its size. Each test adds a logo through the store's actions, changes its geometry, renders the
 * shown design with PrintCanvas, treats the picture as for a print and measures the box around the
 * dark dots. That box can stand for the whole object only because each logo has ink in two
 * opposite corners. Every test begins with a new store and the example's label, emptied of its
 * objects.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import product from '../../examples/Product label.tqc?raw';
import { loadFromSaved } from '../actions/document/load';
import { requestAdd } from '../actions/objects/add';
import { changeGeometry } from '../actions/objects/geometry';
import { requestObjectRefresh } from '../actions/objects/objectRefresh';
import { updateObjectConfig } from '../actions/objects/properties';
import { ELEMENT_IMAGE, ELEMENT_IMAGE_DYNAMIC } from '../model/constants';
import { appSavedRecordFromJSON } from '../model/designFile';
import { FontMapRecord, PrinterRecord } from '../model/records';
import { getStore, PRINTER_ENUMERATE_SUCCESS, PRINTER_SELECT, type Store } from '../model/store';
import { getUserCanvas } from '../render/canvases';
import { BrowserFontManager } from '../render/fonts/BrowserFontManager';
import { geometryOf } from '../render/objectGeometry';
import { openDesignPage } from '../render/testing/designPage';
import { labelContent } from '../variables/valueMap';
import { pixelsOf } from './drawnPicture';
import { PrintCanvas } from './PrintCanvas';
import { shownDesign } from './shownDesign';
import { treatmentFor, treatPicture } from './treatment';

const XML = '<?xml version="1.0" encoding="UTF-8" standalone="no"?>\n';
/**
 * The tag is left open: each logo adds its own size attributes and closes it.
 */
const SVG = '<svg xmlns="http://www.w3.org/2000/svg"';

/** Logos as drawing programs write them. Each has ink in its upper left and its lower right corner. */
const logos: Readonly<Record<string, string>> = {
  'pixels and a view box': `${SVG} width="120" height="60" viewBox="0 0 120 60"><path d="M0 0h30v20H0zM90 40h30v20H90z"/></svg>`,
  'no view box': `${SVG} width="120" height="60"><path d="M0 0h30v20H0zM90 40h30v20H90z"/></svg>`,
  'no view box, in inches': `${SVG} width="1.25in" height="0.625in"><path d="M0 0h30v20H0zM90 40h30v20H90z"/></svg>`,
  'millimetres, groups and a prolog': `${XML}<!-- Created with a drawing program --><svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="40mm" height="20mm" viewBox="0 0 40 20" version="1.1" id="svg5"><defs id="defs2"/><g id="layer1" transform="translate(-10,-20)"><rect style="fill:#000000;stroke:none" x="10" y="20" width="10" height="8"/><rect style="fill:#000000" x="40" y="32" width="10" height="8"/></g></svg>`,
  'points and a doctype': `${XML}<!DOCTYPE svg PUBLIC "-//W3C//DTD SVG 1.1//EN" "http://www.w3.org/Graphics/SVG/1.1/DTD/svg11.dtd" [<!ENTITY dark "fill:#000">]>${SVG} version="1.1" x="0px" y="0px" width="90pt" height="45pt" viewBox="0 0 90 45" style="enable-background:new 0 0 90 45;" xml:space="preserve"><g style="&dark;"><polygon points="0,0 30,0 30,15 0,15"/><polygon points="60,30 90,30 90,45 60,45"/></g></svg>`,
  'a style sheet and only a view box': `${SVG} id="Ebene_1" viewBox="0 0 141.73 70.87"><defs><style>.cls-1{fill:#1d1d1b;}.cls-2{fill:none}</style></defs><rect class="cls-2" width="141.73" height="70.87"/><rect class="cls-1" width="50" height="30"/><rect class="cls-1" x="91.73" y="40.87" width="50" height="30"/></svg>`,
  'a mask and a clip path': `${SVG} width="160" height="80" viewBox="0 0 80 40" fill="none"><mask id="m" maskUnits="userSpaceOnUse" x="0" y="0" width="80" height="40"><path d="M0 0h20v10H0zM60 30h20v10H60z" fill="#fff"/></mask><clipPath id="c"><path d="M0 0h80v40H0z"/></clipPath><g mask="url(#m)" clip-path="url(#c)"><path fill="#000" d="M0 0h80v40H0z"/></g></svg>`,
  'text, symbols and percentages': `${SVG} xmlns:xlink="http://www.w3.org/1999/xlink" width="150" height="50"><symbol id="s" viewBox="0 0 10 10"><path d="M0 0h10v10H0z"/></symbol><use xlink:href="#s" width="20" height="20"/><use xlink:href="#s" x="130" y="30" width="20" height="20"/><text x="50%" y="50%" text-anchor="middle" font-family="Arial" font-size="14">Größe</text></svg>`,
  'a frame of other proportions than its drawing': `${SVG} width="100" height="100" viewBox="0 0 100 50"><path d="M0 -25h30v20H0zM70 55h30v20H70z"/></svg>`,
  'percentages of a page': `${SVG} width="100%" height="100%" viewBox="0 0 160 80" style="fill-rule:evenodd;width:100%;height:auto"><path d="M0 0h40v25H0zM120 55h40v25h-40z"/></svg>`,
};

let store: Store;

beforeEach(async () => {
  const { fetch } = globalThis;
  // Calls under /rpc/ or /desktop/ get an empty answer. The rest goes to the fetch taken out
  // above, since the global name now leads back to this stub and would call itself forever.
  vi.stubGlobal('fetch', async (url: string) =>
    /^\/(rpc|desktop)\//.test(url) ? new Response('') : fetch(url),
  );
  openDesignPage();
  BrowserFontManager.getInstance().fonts = FontMapRecord();
  store = getStore({ frozen: true });
  const preview = PrinterRecord({ id: 'MockImage' });
  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: [preview] }));
  store.dispatch(PRINTER_SELECT(preview));
  const saved = appSavedRecordFromJSON(product);
  const { canvasRecord } = saved;
  // Objects are emptied in both places that list them, so the logo's ink is the only ink to
  // measure while the label keeps its settings.
  const empty = { ...canvasRecord, objects: [], fabricRep: { ...canvasRecord.fabricRep, objects: [] } };
  await store.dispatch(loadFromSaved({ ...saved, canvasRecord: empty, path: '/labels/Logo.tqc' }));
  // Vitest runs a returned function after the test. Without it, the next setup would take this
  // stub for the real fetch and wrap it again.
  return () => vi.unstubAllGlobals();
});

/** Where the ink on the paper begins and ends. */
const inkOnPaper = async () => {
  const state = store.getState();
  const canvas = await PrintCanvas.ofDesign(shownDesign(state));
  await canvas.draw(await labelContent(canvas.state));
  const { data, width, height } = treatPicture(
    await pixelsOf(await canvas.picture()),
    treatmentFor(state.labelConfig, 'P'),
  );
  // The pixels have been read by now, so the measurement needn't wait for the disposal.
  void canvas.dispose();
  // The box starts inside out, so the first dark dot sets all four sides. Without any ink the
  // width and height come out negative, which matches no panel.
  const box = { left: width, top: height, right: 0, bottom: 0 };
  for (let at = 0; at < width * height; at++) {
    // Clear dots and light ones are paper. Red alone is enough to tell, as the logos are black or
    // nearly so: #1d1d1b has a red of 29.
    if (data[at * 4 + 3] === 0 || data[at * 4]! > 128) continue;
    const [x, y] = [at % width, Math.floor(at / width)];
    box.left = Math.min(box.left, x);
    // Right and bottom lie one past the last dark dot, so the difference is a count of dots: ink
    // in columns 10 to 39 gives 40 - 10 = 30.
    box.right = Math.max(box.right, x + 1);
    box.top = Math.min(box.top, y);
    box.bottom = Math.max(box.bottom, y + 1);
  }
  return { width: box.right - box.left, height: box.bottom - box.top };
};

/**
 * Looks the object up at each call, so the result follows the latest change; an id that isn't on
 * the canvas makes it fail.
 */
const panel = (id: string) => geometryOf(getUserCanvas().getObjectByUUID(id)!, store.getState().labelConfig)!;

/** Null when the picture on the paper is as large as its panel says, to the dot. */
const differenceOnPaper = async (id: string) => {
  const { width, height, angle } = panel(id);
  // The panel gives the sides as they are before turning. A logo of 120 by 60 at 90 degrees covers
  // 60 by 120 on the paper. Other slanting angles aren't provided for.
  const said = angle === 90 ? { width: height, height: width } : { width, height };
  const paper = await inkOnPaper();
  // An edge can fall between two dots, so each side may be off by one.
  const isSame = Math.abs(paper.width - said.width) <= 1 && Math.abs(paper.height - said.height) <= 1;
  return isSame ? null : { paper, said };
};

test.each(Object.entries(logos))(
  'a dynamic logo with %s keeps the size that it was given',
  async (_, svg) => {
    const { id } = (await store.dispatch(requestAdd({ type: ELEMENT_IMAGE_DYNAMIC, payload: '' })))!;
    await store.dispatch(updateObjectConfig(id, { text: svg }));
    // Measured only after the drawing has arrived, as the element is added empty. Both factors
    // below refer to this width.
    const { width } = panel(id);
    // Takes the expected factor of the first width. The refresh comes before measuring, because
    // drawing the content again is what could reset a size that was given.
    const check = async (size: number) => {
      // As for the next row.
      await store.dispatch(requestObjectRefresh(id));
      expect(Math.abs(panel(id).width - width * size)).toBeLessThanOrEqual(1);
      expect(await differenceOnPaper(id)).toBe(null);
    };
    await store.dispatch(changeGeometry(id, { width: width / 2 }, { keepsProportions: true }));
    await check(0.5);
    // Scale counts from the logo's own size, not from the present one: after halving, 2 leads to
    // twice the first width and not back to it.
    await store.dispatch(updateObjectConfig(id, { scale: 2 }));
    await check(2);
  },
);

test.each(Object.entries(logos))('a logo with %s prints as large as the panel says', async (_, svg) => {
  // btoa writes one byte for each character, so the drawing is turned into UTF-8 bytes first.
  // Otherwise the ö of "Größe" would become the single byte F6, which is not valid UTF-8.
  const payload = `data:image/svg+xml;base64,${btoa(String.fromCharCode(...new TextEncoder().encode(svg)))}`;
  const { id } = (await store.dispatch(requestAdd({ type: ELEMENT_IMAGE, payload })))!;
  // Results are gathered by step and judged at the end, so that one failure doesn't hide how the
  // later steps went.
  const differences: Record<string, unknown> = {};
  const compare = async (step: string) => {
    differences[step] = await differenceOnPaper(id);
  };
  await compare('as it is');
  // The size before any change, to which all later widths and proportions refer.
  const { width, height } = panel(id);
  await store.dispatch(updateObjectConfig(id, { scale: 0.5 }));
  await compare('half size');
  await store.dispatch(changeGeometry(id, { width: width * 2 }, { keepsProportions: true }));
  await compare('double size');
  await store.dispatch(changeGeometry(id, { angle: 90 }));
  await compare('turned');
  // Unlocked, width and height can be set apart from each other. The logo is still turned by 90
  // degrees here and in the steps after.
  await store.dispatch(updateObjectConfig(id, { aspectRatioLocked: false }));
  await store.dispatch(changeGeometry(id, { width, height: height * 2 }));
  await compare('free');
  // Only the height is doubled, so a logo of 120 by 60 goes from a ratio of 0.5 to 1. One digit of
  // precision allows a deviation of less than 0.05.
  expect(panel(id).height / panel(id).width).toBeCloseTo((2 * height) / width, 1);
  await store.dispatch(updateObjectConfig(id, { aspectRatioLocked: true }));
  await compare('locked again');
  // Locking has to bring back the first proportions, not keep the stretched ones: 0.5 again for
  // 120 by 60.
  expect(panel(id).height / panel(id).width).toBeCloseTo(height / width, 1);
  // Steps without a difference hold null and drop out, so a failure lists just the steps that went
  // wrong, with both sizes.
  expect(Object.entries(differences).filter(([, difference]) => difference)).toEqual([]);
});

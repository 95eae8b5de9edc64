/*
 * Walks through a long random series of user actions on a real store and canvas, and checks after
 * each that nothing else in the design changed. Beside the program it keeps a plain model, design,
 * with its own past and future for undo and redo. An action goes through step, which runs it,
 * works out the wanted design and holds the program's history against the model's. Then
 * differences compares that design with what seen reads back. Files, clipboard and messages are
 * replaced by the shared desk object, so saving, reopening and pasting work in memory.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import product from '../../examples/Product label.tqc?raw';
import { isEqual, type Values } from '../lib/values';
import {
  DEFAULT_FONT_ID,
  ELEMENT_BARCODE,
  ELEMENT_IMAGE,
  ELEMENT_SHAPE_SQUARE,
  ELEMENT_TEXT,
  PRINTER_ROWS,
} from '../model/constants';
import { type CanvasRecord, PrinterRecord } from '../model/records';
import { FONT_UPDATE, getStore, type Store } from '../model/store';
import { getUserCanvas } from '../render/canvases';
import { BrowserFontManager } from '../render/fonts/BrowserFontManager';
import { geometryOf } from '../render/objectGeometry';
import { openDesignPage, testFonts } from '../render/testing/designPage';
import { loadImportedVariableRow } from './data/dataImport';
import { updateImportedData } from './data/table';
import { openPath, savePath } from './document/openSave';
import { updateLabelConfigVars, updateLabelConfigWithAsync } from './label/label';
import { printerSetting } from './label/labelChanges';
import { type AddObjectRequest, requestAdd } from './objects/add';
import { requestMove, requestRemove, toggleHideOnPrint } from './objects/canvasObjects';
import { copySelected, cutSelected, paste } from './objects/clipboard';
import { changeGeometry } from './objects/geometry';
import { updateObjectConfig } from './objects/properties';
import { requestSelection } from './objects/selection';
import { enumerateSuccess, selectPrinterId } from './printers/printers';
import { redo, undo } from './undo';
import { addVariable } from './variables/addVariable';
import {
  changeVariableKind,
  changeVariableName,
  removeVariable,
  updateVariable,
} from './variables/variables';

// Somebody works on a design for a long time, in any order. Beside the program, a plain list says what he has set up.

const desk = vi.hoisted(() => ({ file: '', copied: null as unknown, text: '' }));

// The rest of the module stays real. Whatever the path, reading and writing meet in desk.file, so
// a saved design is what the next opening reads.
vi.mock('../desktop/window/files', async (original) => ({
  ...(await original<object>()),
  fileUrl: (path: string) => path,
  stat: async () => ({ kind: 'file', mtimeMs: 1, size: desk.file.length }),
  readText: async () => desk.file,
  writeFile: async (_path: string, text: string) => {
    desk.file = text;
  },
}));

// The system clipboard holds text only; a paste never finds a picture there.
vi.mock('../desktop/window/clipboard', () => ({
  readClipboardText: async () => desk.text,
  readClipboardPicture: async () => null,
  writeClipboardText: async (text: string) => {
    desk.text = text;
  },
}));

// Answers the program's requests from desk. The shared clipboard lives there and not in the store,
// so copied objects outlast a reopened window.
vi.mock('../messages/window/messages', () => ({
  notify: () => {},
  request: async (name: string, payload: unknown) => {
    if (name === 'storeSharedClipboard') desk.copied = payload;
    if (name === 'readSharedClipboard') return desk.copied;
    // Nobody has printed a number.
    if (name === 'takeNumbers') return (payload as { wanted: object[] }).wanted;
    // These two requests expect a list; the others get an empty object.
    return name === 'clipboardFilePaths' || name === 'printerListPapers' ? [] : {};
  },
}));

const PATH = '/labels/Product label.tqc';
/**
 * Counts noted lines and not actions: a run of undos notes several, an action that finds nothing
 * to do notes none.
 */
const STEPS = 300;

const preview = PrinterRecord({ id: 'MockImage' });
/**
 * 812 dots at 203 dpi are 4 inches and 1218 are 6, so choosing this printer can give the label
 * another size than the continuous one.
 */
const zebra = PrinterRecord({ id: 'zebra', dpi: 203, mediaWidthDots: 812, mediaLengthDots: 1218 });
const brother = PrinterRecord({ id: 'brother', dpi: 300, continuous: true, mediaWidthDots: 732 });
const printers = [preview, zebra, brother];

interface Thing {
  readonly id: string;
  readonly type: string;
  readonly isHidden: boolean;
  readonly settings: Values;
  /** In dots from the label's left and upper edge. */
  readonly x: number;
  readonly y: number;
}

interface Variable {
  readonly kind: string | null;
  readonly value: unknown;
  readonly config: Values;
}

/** What undo takes back. */
interface Design {
  /** From the back to the front. */
  readonly things: readonly Thing[];
  /**
   * Keyed by name, so the order of the variables is not part of the comparison.
   */
  readonly variables: Readonly<Record<string, Variable>>;
  /** Measures in millimetres. */
  readonly label: Values;
  readonly row: number;
  readonly rows: readonly Values[];
}

/** What the user sets, and no change of another thing may touch. */
const SETTINGS = ['text', 'charSpacing', 'textAlign', 'fontId', 'barcodeKey', 'backgroundcolor'];

/**
 * Reopening puts a new store here, so it has to be read at each use and not kept in a local.
 */
let store: Store;
const present = (): CanvasRecord => store.getState().canvasRecord.present;

/** The design as the program has it. */
const seen = (): Design => {
  const { labelConfig, dataImport } = store.getState();
  const { objects, variables, ink, fill } = present();
  // The record's objects and the canvas's are paired by position, which makes a canvas in another
  // order show up as well.
  const shown = getUserCanvas().getObjects();
  // An inch measure of 4 becomes 101.6, so a change of unit alone must leave the size equal.
  const inMillimetres = (measure: unknown) => Number(measure) * (labelConfig.metric ? 1 : 25.4);
  return {
    things: objects.map(({ id, type, hideOnPrint, config }, at) => {
      const place = geometryOf(shown[at]!, labelConfig)!;
      // If the canvas holds another object at this position, the id becomes a text naming both,
      // which matches no wanted id and so fails the comparison.
      return {
        id: shown[at]!.uuid === id ? id : `${id}, on the canvas ${shown[at]!.uuid}`,
        type,
        isHidden: hideOnPrint,
        settings: {
          ...Object.fromEntries(SETTINGS.map((key) => [key, config[key] ?? null])),
          text: withoutKinds(config.text ?? null),
        },
        x: place.x,
        y: place.y,
      };
    }),
    variables: Object.fromEntries(
      variables.map(({ name, kind, value, config }) => [name, { kind, value, config }]),
    ),
    label: {
      width: inMillimetres(labelConfig.widthMeasure),
      height: inMillimetres(labelConfig.heightMeasure),
      round: labelConfig.roundPercent,
      metric: labelConfig.metric,
      ink,
      fill,
    },
    row: dataImport.selectedRow,
    rows: dataImport.data,
  };
};

/** Numbers that look random, and are the same for the same seed. */
const randomFrom = (seed: number) => {
  // The state lives in the closure, so every draw shifts all later ones: an added or removed draw
  // makes the same seed take another walk.
  let state = seed;
  return (below: number): number => {
    // The bit operation keeps the sum within 32 bits.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The shift by zero makes the number unsigned, so the remainder lies from 0 to below - 1. With
    // below 0 it is NaN, which oneOf relies on for empty lists.
    return ((mixed ^ (mixed >>> 14)) >>> 0) % below;
  };
};

/** A text refers to a variable by its name; the kind before it is the variable's own. */
const withoutKinds = (text: unknown) => (typeof text === 'string' ? text.replace(/\{\w+:/g, '{') : text);

/**
 * The braces are part of the search, so V1 is not found in a text that shows {V12}.
 */
const shows = ({ settings }: Thing, name: string) => String(settings.text).includes(`{${name}}`);

/** Lengths within a few dots of the coarsest printer. */
const isNear = (a: unknown, b: unknown, tolerance: number) => Math.abs(Number(a) - Number(b)) <= tolerance;

/** What differs, in words: a whole design would hide it. */
const differences = (is: Design, wanted: Design): readonly string[] => {
  const told: string[] = [];
  const compare = (what: string, a: unknown, b: unknown) => {
    if (!isEqual(a, b)) told.push(`${what}: ${JSON.stringify(a)} in place of ${JSON.stringify(b)}`);
  };
  const ids = (things: readonly Thing[]) => things.map(({ id }) => id);
  // Compares the order too, and is the place where an object nobody wanted comes out.
  compare('objects', ids(is.things), ids(wanted.things));
  for (const thing of wanted.things) {
    const found = is.things.find(({ id }) => id === thing.id);
    // A missing object was already told with the ids above.
    if (!found) continue;
    const what = `${thing.type} ${thing.settings.text ?? ''}`;
    compare(`${what} hidden`, found.isHidden, thing.isHidden);
    compare(what, found.settings, thing.settings);
    // Places come from the canvas and may be off by rounding: 100 against 101.4 passes, 100
    // against 102 is told.
    if (!isNear(found.x, thing.x, 1.5) || !isNear(found.y, thing.y, 1.5))
      compare(`${what} place`, [found.x, found.y], [thing.x, thing.y]);
  }
  // Sorted, since a rename or paste puts names in another order in the model than in the program.
  // An unwanted variable is noticed only here, as the loop below goes through the wanted ones.
  compare('variables', Object.keys(is.variables).sort(), Object.keys(wanted.variables).sort());
  for (const [name, variable] of Object.entries(wanted.variables))
    compare(name, is.variables[name], variable);
  // Width and height are taken out because they went through inches or dots and need a tolerance
  // of 0.1 mm.
  const { width, height, ...label } = is.label;
  if (!isNear(width, wanted.label.width, 0.1) || !isNear(height, wanted.label.height, 0.1))
    compare('size', [width, height], [wanted.label.width, wanted.label.height]);
  // The wanted size fills the gap left by the two taken out, so this line judges only the exact
  // settings.
  compare('label', { ...wanted.label, ...label }, wanted.label);
  compare('row', is.row, wanted.row);
  compare('rows', is.rows, wanted.rows);
  return told;
};

/**
 * Puts the default font in place of the font ids the example file names. The pattern takes the
 * quotes along and JSON.stringify puts them back.
 */
const withTestFonts = (file: string) =>
  file.replace(/"(SourceSansPro\w+-[\w-]+|tq-font-\w+)"/g, JSON.stringify(DEFAULT_FONT_ID));

/**
 * Starts the program afresh with a new store. Fonts and printers are there before the design is
 * opened, so that opening can find them.
 */
const openWindow = async (): Promise<void> => {
  openDesignPage();
  BrowserFontManager.getInstance().fonts = testFonts;
  store = getStore({ frozen: true });
  store.dispatch(FONT_UPDATE({ fonts: testFonts }));
  await store.dispatch(enumerateSuccess(printers));
  await store.dispatch(openPath(PATH));
};

// Object.assign fills the same desk object, which the mocks hold on to; a new object would not
// reach them.
beforeEach(async () => {
  Object.assign(desk, { file: withTestFonts(product), copied: null, text: '' });
  await openWindow();
});

const walk = async (seed: number): Promise<void> => {
  const random = randomFrom(seed);
  // An empty list gives undefined in spite of the type, so callers whose list can be empty test
  // the result.
  const oneOf = <T>(list: readonly T[]): T => list[random(list.length)]!;
  const did: string[] = [];
  // Goes into names, texts and values and only grows, so a new one does not collide with an
  // earlier one.
  let count = 0;

  // The wanted design. It is taken from the program just once, at the start; after that, actions
  // change it by their own reckoning.
  let design = seen();
  let past: Design[] = [];
  let future: Design[] = [];
  // Printer and rows stand outside the design: undo must leave them, and saving and opening must
  // bring them back.
  let printer = 'MockImage';
  let rows = 'ALL';
  let copied: Pick<Design, 'things' | 'variables'> = { things: [], variables: {} };
  /** Small steps of one kind may become one. */
  let burst = '';

  // Reads what the program has first and what is wanted second; the texts of differences depend on
  // that order.
  const compare = () => {
    const found = differences(seen(), design);
    if (found.length > 0) throw new Error(found.join('\n'));
  };
  const note = (text: string) => did.push(`${did.length + 1}. ${text}`);
  const withThing = (id: string, change: (thing: Thing) => Partial<Thing>): Design => ({
    ...design,
    things: design.things.map((thing) => (thing.id === id ? { ...thing, ...change(thing) } : thing)),
  });
  const withVariable = (name: string, change: Partial<Variable>): Design => ({
    ...design,
    variables: { ...design.variables, [name]: { ...design.variables[name]!, ...change } },
  });
  const { header } = store.getState().dataImport;
  // A header may carry a kind before the name: "KIND:Price" gives "Price", and one without a colon
  // stays whole.
  const columns = header.map((column) => column.split(':').at(-1)!);
  // Variables fed by a data column are left out, because renaming, removing or changing the kind
  // would part them from their column.
  const own = () => Object.keys(design.variables).filter((name) => !columns.includes(name));

  /** Does what the user can take back, after which the design is the wanted one. */
  const step = async (
    text: string,
    action: () => Promise<unknown>,
    wanted: () => Design,
    kind = '',
  ): Promise<void> => {
    // Noted before the action runs, so a step that throws is the last one in the report.
    note(text);
    const { marker } = store.getState().canvasRecord;
    await action();
    // Worked out only after the action, so that wanted may ask seen for what the program alone
    // decides, such as a new id.
    const after = wanted();
    const history = store.getState().canvasRecord;
    // A new marker means the history moved. If it did not, the change must have made no
    // difference, or the user could not take it back.
    if (history.marker !== marker) {
      // A step of its own puts the former marker at the end of the past. If something else is
      // there, the change was merged into the step before, which is allowed only for two changes
      // of the same kind in a row.
      const isJoined = history.past.at(-1) !== marker;
      if (isJoined && (!kind || kind !== burst)) throw new Error('It is no step of its own.');
      // A merged change adds nothing, so one undo goes back to before the whole burst. The model
      // remembers nine designs; with a tenth the oldest falls out.
      if (!isJoined) past = [...past, design].slice(-9);
      future = [];
    } else if (differences(after, design).length > 0) throw new Error('It can not be undone.');
    burst = kind;
    design = after;
  };

  const add = (request: AddObjectRequest, text?: string) =>
    step(
      `add ${request.type} ${text ?? ''}`,
      () => store.dispatch(requestAdd(request)),
      () => {
        // The new object is expected frontmost. Its id, place and default settings are taken from
        // the program, while the text has to be the one asked for.
        const thing = seen().things.at(-1)!;
        const settings = text === undefined ? thing.settings : { ...thing.settings, text };
        return { ...design, things: [...design.things, { ...thing, settings }] };
      },
    );

  const newText = () => `No. ${count++} {${oneOf(Object.keys(design.variables))}}`;

  // Settings for each kind the walk can choose. Many hold a counter or a draw, so setting up a
  // variable again usually changes something.
  const kinds: Readonly<Record<string, () => Values>> = {
    STRESS: () => ({ stress_terms: `rye\nmilk ${count}`, stress_italic: true }),
    WEIGHT: () => ({ fromUnit: 'g', toUnit: 'kg', precision: random(4) }),
    CALC: () => ({ calc_user_value: 1 + random(5) }),
    DATE: () => ({ format: oneOf(['LL', 'LT', 'll']) }),
    SCRIPT: () => ({ js: `context.result = 'lot ${count}'` }),
  };

  // Keeps the objects in the design's order, whatever the order of the ids, along with the
  // variables their texts show at this moment.
  const remember = (ids: readonly string[]) => {
    const things = design.things.filter(({ id }) => ids.includes(id));
    const variables = Object.entries(design.variables).filter(([name]) =>
      things.some((thing) => shows(thing, name)),
    );
    copied = { things, variables: Object.fromEntries(variables) };
  };

  /** A counter that has another name by now keeps its numbers: the one that comes back under the old name has its own. */
  const withOwnCounters = (variables: Design['variables']): Design['variables'] => {
    const taken = Object.values(design.variables).map(({ config }) => config.calc_counter);
    const now = seen().variables;
    const own = ([name, variable]: [string, Variable]): [string, Variable] => {
      const { calc_counter: counter } = variable.config;
      // For example V3 is copied and then renamed V5. Pasting brings V3 back while V5 still has
      // the counter, so the model accepts the one the program gave V3.
      const isTaken = Boolean(counter) && taken.includes(counter);
      const config = { ...variable.config, calc_counter: now[name]?.config.calc_counter };
      return [name, isTaken ? { ...variable, config } : variable];
    };
    return Object.fromEntries(Object.entries(variables).map(own));
  };

  const select = async (): Promise<readonly string[]> => {
    const visible = design.things.filter(({ isHidden }) => !isHidden).map(({ id }) => id);
    // Draws anew for each object, so the choice may be empty; more than two are cut off. Hidden
    // objects are not selected.
    const ids = visible.filter((_, at) => at === random(visible.length) || random(8) === 0).slice(0, 2);
    await store.dispatch(requestSelection(ids));
    return ids;
  };

  /** Objects keep their distance from the edges, to the dot. */
  const placedAnew = (): readonly Thing[] => {
    const now = new Map(seen().things.map((thing) => [thing.id, thing]));
    return design.things.map((thing) => {
      const { x, y } = now.get(thing.id) ?? thing;
      // Takes over a small shift, so that rounding does not add up over many label changes: 100
      // moved to 101 is from now on 101. A greater shift keeps the old place and fails in the
      // comparison.
      return isNear(x, thing.x, 1.5) && isNear(y, thing.y, 1.5) ? { ...thing, x, y } : thing;
    });
  };

  // The program gets value as the user enters it; shown is what the model expects from it, in the
  // model's own measures.
  const setLabel = (name: string, value: unknown, shown: Values) =>
    step(
      `label: ${name} ${value}`,
      () => store.dispatch(updateLabelConfigWithAsync(name, value)),
      () => ({ ...design, things: placedAnew(), label: { ...design.label, ...shown } }),
    );
  const setMeasure = (name: 'width' | 'height', millimetres: number) => {
    const { metric } = design.label;
    // With inches set, 76.2 mm are entered as "3", while the wanted size stays 76.2.
    const measure = metric ? millimetres : millimetres / 25.4;
    return setLabel(`${name}Measure`, String(measure), { [name]: millimetres });
  };

  const ways: Readonly<Record<string, () => Promise<unknown>>> = {
    text: () => {
      const text = newText();
      return add({ type: ELEMENT_TEXT, payload: text }, text);
    },
    barcode: () => {
      const text = `${1000 + count++}`;
      return add(
        { type: ELEMENT_BARCODE, payload: { barcodeKey: 'BARCODE_QRCODE', barcodeText: text } },
        text,
      );
    },
    square: () => add({ type: ELEMENT_SHAPE_SQUARE }),
    picture: () => {
      const svg =
        '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"><rect width="20" height="9"/></svg>';
      return add({ type: ELEMENT_IMAGE, payload: `data:image/svg+xml;base64,${btoa(svg)}` });
    },
    remove: async () => {
      // From six objects on, one may go, so that later actions still find something to work on.
      if (design.things.length < 6) return;
      const { id, settings } = oneOf(design.things);
      await step(
        `remove ${settings.text}`,
        () => store.dispatch(requestRemove(id)),
        () => ({ ...design, things: design.things.filter((thing) => thing.id !== id) }),
      );
    },
    // The kind holds the object's id: typing twice into one text may become one undo step, typing
    // into two texts may not.
    retype: async () => {
      const thing = oneOf(design.things.filter(({ type }) => type === ELEMENT_TEXT));
      if (!thing) return;
      const text = newText();
      await step(
        `"${thing.settings.text}" becomes "${text}"`,
        () => store.dispatch(updateObjectConfig(thing.id, { text })),
        () => withThing(thing.id, ({ settings }) => ({ settings: { ...settings, text } })),
        `text ${thing.id}`,
      );
    },
    // Has a kind other than retyping, so a change of spacing right after one of text must be a
    // step of its own.
    space: async () => {
      const thing = oneOf(design.things.filter(({ type }) => type === ELEMENT_TEXT));
      if (!thing) return;
      const charSpacing = 10 * random(20);
      await step(
        `"${thing.settings.text}" spaced ${charSpacing}`,
        () => store.dispatch(updateObjectConfig(thing.id, { charSpacing })),
        () => withThing(thing.id, ({ settings }) => ({ settings: { ...settings, charSpacing } })),
        `space ${thing.id}`,
      );
    },
    move: async () => {
      const { id, settings } = oneOf(design.things);
      const [x, y] = [random(600), random(400)];
      await step(
        `move ${settings.text} to ${x}, ${y}`,
        () => store.dispatch(changeGeometry(id, { x, y })),
        () => withThing(id, () => ({ x, y })),
      );
    },
    stack: async () => {
      // Leaves out the frontmost object, so there is one above to change places with: A, B, C at 0
      // becomes B, A, C.
      const at = random(design.things.length - 1);
      const { id, settings } = design.things[at]!;
      await step(
        `${settings.text} one up`,
        () => store.dispatch(requestMove(id, 1)),
        () => ({
          ...design,
          things: design.things.toSpliced(at, 2, design.things[at + 1]!, design.things[at]!),
        }),
      );
    },
    hide: async () => {
      const { id, settings, isHidden } = oneOf(design.things);
      await step(
        `${isHidden ? 'show' : 'hide'} ${settings.text}`,
        () => store.dispatch(toggleHideOnPrint(id)),
        () => withThing(id, () => ({ isHidden: !isHidden })),
      );
    },
    copy: async () => {
      const ids = await select();
      note(`copy ${ids.length}`);
      // Copying changes no design and makes no step. The model's clipboard is replaced only if the
      // program says it copied something.
      if (store.dispatch(copySelected())) remember(ids);
    },
    cut: async () => {
      const ids = await select();
      if (ids.length === 0 || design.things.length < 6) return;
      // Before the step, because afterwards the objects are gone from design.
      remember(ids);
      await step(
        `cut ${copied.things.map(({ settings }) => settings.text)}`,
        () => store.dispatch(cutSelected()),
        () => ({ ...design, things: design.things.filter(({ id }) => !ids.includes(id)) }),
      );
    },
    paste: async () => {
      if (copied.things.length === 0) return;
      await step(
        `paste ${copied.things.map(({ settings }) => settings.text)}`,
        () => store.dispatch(paste()),
        () => {
          // What lies beyond the former number of objects is new. Ids and places come from there,
          // everything else must equal what was copied.
          const pasted = seen().things.slice(design.things.length);
          const things = copied.things.map((thing, at) => {
            // If the program pasted too few, an id that no object has makes the comparison fail.
            const { id, x, y } = pasted[at] ?? { ...thing, id: 'nothing' };
            return { ...thing, id, x, y };
          });
          // Variables the design still has win over the copied ones, so a paste brings back only
          // those that are gone.
          return {
            ...design,
            things: [...design.things, ...things],
            variables: { ...withOwnCounters(copied.variables), ...design.variables },
          };
        },
      );
      // The next paste then expects the variables as they are after this one, with any counter
      // given anew.
      remember(design.things.slice(-copied.things.length).map(({ id }) => id));
    },
    variable: async () => {
      const kind = oneOf(Object.keys(kinds));
      const name = `V${count++}`;
      const config = kinds[kind]!();
      await step(
        `new ${kind} ${name}`,
        () => store.dispatch(addVariable({ name, kind, value: '12', config })),
        () => {
          const now = seen();
          const thing = now.things.at(-1)!;
          // The program may add defaults of the kind, but the settings asked for lie on top and
          // have to be there unchanged.
          const whole = { ...now.variables[name]?.config, ...config };
          return {
            ...design,
            things: [...design.things, { ...thing, settings: { ...thing.settings, text: `{${name}}` } }],
            variables: { ...design.variables, [name]: { kind, value: '12', config: whole } },
          };
        },
      );
    },
    setUp: async () => {
      // The kind null turns into the key "null", which kinds does not have, so plain variables
      // drop out.
      const name = oneOf(Object.keys(design.variables).filter((it) => design.variables[it]!.kind! in kinds));
      if (!name) return;
      const { kind, config } = design.variables[name]!;
      const changes = kinds[kind!]!();
      // Only the named settings are given, and the model expects the others to stay.
      await step(
        `set up ${name}: ${JSON.stringify(changes)}`,
        () => store.dispatch(updateVariable(name, changes)),
        () => withVariable(name, { config: { ...config, ...changes } }),
      );
    },
    value: async () => {
      const name = oneOf(Object.keys(design.variables));
      const value = `${count++}`;
      await step(
        `${name} = ${value}`,
        () => store.dispatch(updateVariable(name, value)),
        () => withVariable(name, { value }),
      );
    },
    kind: async () => {
      const name = oneOf(own());
      if (!name) return;
      const kind = oneOf(Object.keys(kinds));
      await step(
        `${name} becomes ${kind}`,
        () => store.dispatch(changeVariableKind(name, kind)),
        () => withVariable(name, { kind, config: seen().variables[name]!.config }),
      );
    },
    rename: async () => {
      const name = oneOf(own());
      if (!name) return;
      const other = `V${count++}`;
      await step(
        `${name} is called ${other}`,
        () => store.dispatch(changeVariableName(name, other)),
        () => {
          const { [name]: variable, ...others } = design.variables;
          const things = design.things.map((thing) => {
            // Objects that show the old name must show the new one; those without a text keep
            // null.
            const text = thing.settings.text?.replace(`{${name}}`, `{${other}}`) ?? null;
            return { ...thing, settings: { ...thing.settings, text } };
          });
          return { ...design, things, variables: { ...others, [other]: variable! } };
        },
      );
    },
    removeVariable: async () => {
      // Only variables that no object's text shows, since one still referred to would not stay
      // away.
      const name = oneOf(own().filter((it) => !design.things.some((thing) => shows(thing, it))));
      if (!name) return;
      await step(
        `remove ${name}`,
        () => store.dispatch(removeVariable(name)),
        () => {
          const { [name]: _, ...variables } = design.variables;
          return { ...design, variables };
        },
      );
    },
    width: () => setMeasure('width', 60 + random(50)),
    height: () => setMeasure('height', 40 + random(50)),
    // Only the unit flips; width and height in millimetres must come out the same.
    unit: () => setLabel('metric', !design.label.metric, { metric: !design.label.metric }),
    fill: () => {
      const fill = oneOf(['#ffee00', '#ffffff', '#00ffee']);
      return setLabel('fill', fill, { fill });
    },
    row: async () => {
      const row = random(design.rows.length);
      await step(
        `row ${row}`,
        () => store.dispatch(loadImportedVariableRow(row)),
        () => {
          const variables = { ...design.variables };
          // Header and columns run in parallel: the full header finds the cell in the row, the
          // bare name finds the variable.
          columns.forEach((name, at) => {
            variables[name] = { ...variables[name]!, value: design.rows[row]![header[at]!] };
          });
          return { ...design, row, variables };
        },
        'row',
      );
    },
    cell: async () => {
      const index = random(design.rows.length);
      const at = random(header.length);
      const value = `${count++}`;
      await step(
        `${header[at]} of row ${index} = ${value}`,
        () => store.dispatch(updateImportedData({ index, header: header[at]!, value })),
        () => {
          const rows = design.rows.with(index, { ...design.rows[index], [header[at]!]: value });
          // A cell shows in its variable only if its row is the selected one; in other rows just
          // the data changes.
          const shown = index === design.row ? withVariable(columns[at]!, { value }) : design;
          return { ...shown, rows };
        },
      );
    },
    // Goes past step, because this setting is not in the design; the loop compares it with rows
    // after each action.
    rowsToPrint: async () => {
      rows = oneOf(['ALL', '1-3', '2, 4']);
      note(`print rows ${rows}`);
      await store.dispatch(updateLabelConfigVars([printerSetting(PRINTER_ROWS, rows)]));
    },
    printer: async () => {
      const chosen = oneOf(printers);
      await step(
        `choose ${chosen.id}`,
        () => store.dispatch(selectPrinterId(chosen.id)),
        // The label becomes what lies in that printer.
        () => ({ ...design, things: placedAnew(), label: seen().label }),
      );
      // Set outside the design, so undoing the step gives the label back but must leave the
      // printer chosen.
      printer = chosen.id;
    },
    plug: async () => {
      // The preview is attached at all times, each of the others half the time, so the chosen
      // printer may vanish for a moment.
      const there = printers.filter(({ id }) => id === 'MockImage' || random(2) === 0);
      note(`attached: ${there.map(({ id }) => id)}`);
      await store.dispatch(enumerateSuccess(there));
      // The design has to hold while printers are missing, not only once they are back.
      compare();
      await store.dispatch(enumerateSuccess(printers));
    },
    undo: async () => {
      for (let left = 1 + random(4); left > 0; left--) {
        note('undo');
        await store.dispatch(undo());
        // With nothing left to take back, the model stays as it is and the program has to do the
        // same.
        const earlier = past.pop();
        if (earlier) future = [design, ...future];
        design = earlier ?? design;
      }
      // Ends the burst, so the next change may not merge with one from before the undo.
      burst = '';
    },
    redo: async () => {
      note('redo');
      await store.dispatch(redo());
      const [later, ...others] = future;
      // The present design goes back to the past only if there was something to redo.
      if (later) past.push(design);
      design = later ?? design;
      future = others;
      burst = '';
    },
    // The design is kept as it was: after the new store has read the file, the comparison tells
    // what saving lost. Undo does not reach across the opening, so both histories start empty.
    reopen: async () => {
      note('save and open');
      expect(await store.dispatch(savePath(PATH))).toBe(true);
      await openWindow();
      past = [];
      future = [];
      burst = '';
    },
  };

  try {
    while (did.length < STEPS) {
      await ways[oneOf(Object.keys(ways))]!();
      compare();
      const { designPrinter, labelConfig } = store.getState();
      // No chosen printer counts as the preview.
      expect(designPrinter?.id || 'MockImage').toBe(printer);
      expect(labelConfig.printerConfig[PRINTER_ROWS] ?? 'ALL').toBe(rows);
    }
  } catch (error) {
    // The seed repeats the walk, and the last twelve notes show what led to the failure.
    throw new Error(`Seed ${seed}, after\n${did.slice(-12).join('\n')}\n${(error as Error).message}`);
  }
};

/** Any other number takes another way; a failure names it with the last steps. */
const SEED = 2;

// A walk of this many awaited actions gets a minute in place of Vitest's usual few seconds.
test('nothing that was set up is lost on a long walk', { timeout: 60_000 }, () => walk(SEED));

import { Color, FabricImage, type FabricObject, IText, Point, type StaticCanvas } from 'fabric';
import { isAbsolute } from '../lib/paths';
import { ellipsisLength } from '../lib/texts';
import type { Values } from '../lib/values';
import { DITHER_CONFIG_THRESHOLD_VALUE, DitherKindMap, ELEMENT_BARCODE } from '../model/constants';
import { isFullColor } from '../model/labelForPrinter';
import { objectKinds } from '../model/objectKinds';
import type { AppStateRecord, CanvasObjectRecord, LabelConfigRecord } from '../model/records';
import { variableNamesFromString } from '../model/references';
import { barsOf } from './barcodes/bars';
import { drawsSigns, missingFontOf, missingFontsNote } from './fonts/missingFonts';
import { missingLetter } from './fonts/missingLetters';
import { showsPlaceholder } from './images/placeholder';
import { isStandIn } from './images/StandIn';
import {
  anchorOf,
  areTouching,
  boxOf,
  drawnAt,
  endsOf,
  isStraightText,
  type Place,
  placeInDesign,
  placesOf,
} from './places';

// What a label has lost for certain: a word, a digit, a code that doesn't read. Such a label is never told as printed.
// Whatever may still be read prints.

export class LabelLoss extends Error {
  constructor(
    reason: string,
    /** Whether only a text is at fault: somebody may want the label all the same. */
    readonly isOfText: boolean,
    /** The name of a picture that isn't there. */
    readonly picture?: string,
  ) {
    super(reason);
  }
}

/** An object of the design. */
interface Part {
  readonly object: FabricObject;
  readonly type: string;
  readonly config: Values;
  /** Whether it may look other than in the design. */
  readonly varies: boolean;
  /** Where it was put. What else lies there was put there on purpose, too. */
  readonly meant: readonly Place[];
  readonly missingFont: string | null;
  readonly isTooFine: boolean;
}

interface LabelParts {
  readonly settings: LabelConfigRecord;
  /** What prints, the lowest first. */
  readonly parts: readonly Part[];
  readonly holds: (place: Place) => boolean;
  /** The label's corners, moved out by so many dots. */
  readonly edge: (margin: number) => Place;
}

interface MissingPicture {
  readonly reason: string;
  readonly picture: string;
}

/** Why the label must not print, if it must not. */
type Rule = (part: Part, label: LabelParts) => string | MissingPicture | false | null | undefined;

const tooFine: Rule = (part, { settings }) =>
  part.isTooFine &&
  `The ${nameOf(part)} is too fine for a printer of ${settings.dpi} dots per inch. Please make it larger.`;

const crossedBox: Rule = (part) => {
  const { object, config } = part;
  if (isStandIn(object)) return `The ${nameOf(part)} is damaged in this design.`;
  if (!showsPlaceholder(object) || object.opacity === 0) return null;
  const notDrawn = `The ${nameOf(part)} can not be drawn:`;
  const failure = object.drawFailure || config.error;
  if (failure) return `${notDrawn} ${failure}`;
  const picture = ellipsisLength(String(object.renderedText ?? config.text), 80);
  const place = isFileName(picture) ? " in the design's folder" : '';
  return { reason: `${notDrawn} there is no picture "${picture}"${place}.`, picture };
};

/** Neither an address nor a drawing. */
const isFileName = (source: string): boolean => /^[^:<~]+$/.test(source) && !isAbsolute(source);

const whiteOnLight: Rule = (part, label) => {
  const { ditherKind, ditherConfig } = label.settings;
  const hasDots = isFullColor(label.settings) || (DitherKindMap.get(ditherKind)?.family ?? 0) > 0;
  if (hasDots || !isWhite(part.object)) return null;
  const light = lightBelow(part, anchorOf(part.object), label);
  const turnsWhite = light < 0.98 && light > (ditherConfig[DITHER_CONFIG_THRESHOLD_VALUE] ?? 0.5);
  return turnsWhite && `The ${nameOf(part)} is white, and the ground behind it prints white without colours.`;
};

const missingSigns: Rule = (part) =>
  part.missingFont !== null &&
  drawsSigns(part.missingFont) &&
  (part.object as IText).text.trim() !== '' &&
  `The ${nameOf(part)} can not be drawn: ${part.missingFont} is missing here.`;

const textRunsOverEdge: Rule = (part, { holds }) => {
  const { object, varies, meant } = part;
  // What stands beside the label was put there.
  const isAsked = varies && isStraightText(object) && !holds(boxOf(object)) && meant.every(holds);
  return isAsked && !placesOf(object).every(holds) && overEdge(part);
};

const codeRunsOverEdge: Rule = (part, { holds, edge }) => {
  const { object, config, varies } = part;
  if (!varies || !isBarcode(part) || holds(boxOf(object))) return null;
  const { all, ends } = barsOf(object as FabricImage, config);
  if (!areTouching([all], [edge(-ROUNDING)])) return null;
  const isRead = ends ? ends.every((bar) => areTouching([bar], [edge(ROUNDING)])) : holds(all);
  return !isRead && overEdge(part);
};

const overEdge = (part: Part): string =>
  `The ${nameOf(part)} runs over the edge of the label.${fontNote(part)}`;

const missingLetters: Rule = (part) => {
  const letter = part.object instanceof IText && missingLetter(part.object);
  return letter && `The ${nameOf(part)} can not be drawn: no font on this computer has "${letter}".`;
};

const covers =
  (isOfText: boolean): Rule =>
  (part, { parts }) => {
    const rank = rankOf(part);
    if (rank === 0) return null;
    const index = parts.indexOf(part);
    const other = parts.find((other, at) => {
      // Each pair once, asked of what tells more about its letters.
      const isAsked = rankOf(other) < rank || (rankOf(other) === rank && at > index);
      return (
        isAsked &&
        (part.varies || other.varies) &&
        [part, other].some(isDrawing) !== isOfText &&
        areTouching([boxOf(part.object)], [boxOf(other.object)]) &&
        !areTouching(part.meant, other.meant) &&
        isHidden(part, other, at > index)
      );
    });
    if (!other) return null;
    const [longer, covered] = part.varies ? [part, other] : [other, part];
    return `The ${nameOf(longer)} covers the ${nameOf(covered)}.${fontNote(part, other)}`;
  };

const outOfGround: Rule = (part, label) => {
  if (!part.varies || !isWhite(part.object)) return null;
  const isSeen = (place: Place) => lightBelow(part, place, label) < 0.6;
  const isLost = isSeen(anchorOf(part.object)) && !placesOf(part.object).flatMap(endsOf).every(isSeen);
  return isLost && `The ${nameOf(part)} runs out of the dark ground that it is read on.`;
};

/** `isUnseen`: the screen doesn't show it, so that it counts for a label that somebody has looked at as well. */
const rules: readonly { readonly rule: Rule; readonly isOfText?: true; readonly isUnseen?: true }[] = [
  { rule: tooFine, isUnseen: true },
  { rule: crossedBox, isUnseen: true },
  { rule: whiteOnLight, isUnseen: true, isOfText: true },
  { rule: missingSigns },
  { rule: codeRunsOverEdge },
  { rule: covers(false) },
  { rule: textRunsOverEdge, isOfText: true },
  { rule: missingLetters, isOfText: true },
  { rule: covers(true), isOfText: true },
  { rule: outOfGround, isOfText: true },
];

export interface LabelReader {
  /** Whether somebody has looked at the label on the screen, where all looked as it does now. */
  readonly isSeen: boolean;
  /** Whether texts print as they are drawn, whatever they have lost. */
  readonly takesTexts?: boolean;
}

/** Looks at the labels that a canvas draws. It is made while the canvas shows the design. */
export class LossFinder {
  private readonly parts: readonly Part[];

  constructor(
    private readonly canvas: StaticCanvas,
    { canvasRecord, saved, fonts }: AppStateRecord,
    tooFine?: ReadonlySet<string>,
  ) {
    const { objects, fabricRep } = canvasRecord.present;
    const records = new Map(objects.map((record) => [record.id, record]));
    const inFile = saved?.canvasRecord.fabricRep ?? fabricRep;
    const stored = new Map<string, Values>(inFile.objects?.map((object: Values) => [object?.uuid, object]));
    this.parts = canvas.getObjects().flatMap((object) => {
      const record = records.get(object.uuid);
      if (!record) return [];
      const { type, config } = record;
      const hasValues = variableNamesFromString(config.text).length > 0;
      const missingFont = missingFontOf(record, fonts);
      const varies = hasValues || missingFont !== null;
      const meant = meantPlaces(object, record, hasValues, varies ? stored.get(object.uuid) : undefined);
      const isTooFine = tooFine?.has(object.uuid) ?? false;
      return { object, type, config, varies, meant, missingFont, isTooFine };
    });
  }

  /** Fails when the label that the canvas shows now has lost something. */
  check(settings: LabelConfigRecord, { isSeen, takesTexts = false }: LabelReader): void {
    const parts = this.parts.filter(({ object }) => isOnLabel(object));
    const label = { settings, parts, ...edgeOf(this.canvas) };
    for (const { rule, isOfText = false, isUnseen } of rules) {
      if ((isSeen && !isUnseen) || (isOfText && takesTexts)) continue;
      for (const part of parts) {
        const found = rule(part, label);
        if (!found) continue;
        const { reason, picture } = typeof found === 'string' ? { reason: found, picture: undefined } : found;
        throw new LabelLoss(reason, isOfText, picture);
      }
    }
  }
}

export const isOnLabel = ({ hideOnPrint, isLeftOut }: FabricObject): boolean => !hideOnPrint && !isLeftOut;

/** Texts and codes grow from where they begin. A picture may be as large as the one that was chosen for the design. */
const meantPlaces = (
  object: FabricObject,
  { type, config }: CanvasObjectRecord,
  hasValues: boolean,
  stored: Values | undefined,
): readonly Place[] => {
  if (hasValues && (object instanceof IText || type === ELEMENT_BARCODE)) return [anchorOf(object)];
  return stored && !config.rescaleImageToFit ? [placeInDesign(object, stored)] : placesOf(object);
};

/** In dots: what is rounded away isn't cut off. */
const ROUNDING = 1;

const edgeOf = ({ width, height, viewportTransform }: StaticCanvas): Pick<LabelParts, 'holds' | 'edge'> => {
  const [, , , , left, top] = viewportTransform;
  const isInside = (at: number, length: number) => at >= -ROUNDING && at <= length + ROUNDING;
  return {
    holds: (place) => place.every(({ x, y }) => isInside(x + left, width) && isInside(y + top, height)),
    edge: (margin) => {
      const [first, last] = [
        new Point(-left - margin, -top - margin),
        new Point(width - left + margin, height - top + margin),
      ];
      return [first, new Point(last.x, first.y), last, new Point(first.x, last.y)];
    },
  };
};

const isBarcode = ({ type }: Part): boolean => type === ELEMENT_BARCODE;

/** Whether it is a code, or a picture that differs from label to label. */
const isDrawing = (part: Part): boolean =>
  isBarcode(part) || (part.varies && part.object instanceof FabricImage);

const rankOf = (part: Part): number => (isStraightText(part.object) ? 2 : isBarcode(part) ? 1 : 0);

const nameOf = (part: Part): string => {
  if (part.object instanceof IText) return `text "${ellipsisLength(part.object.text, 40)}"`;
  if (isBarcode(part)) return `barcode (${part.config.desc})`;
  return objectKinds[part.type]?.title.toLowerCase() ?? 'object';
};

const fontNote = (...parts: readonly Part[]): string => {
  const font = parts.find(({ missingFont }) => missingFont !== null)?.missingFont;
  return font ? ` ${missingFontsNote([font])}` : '';
};

/** From 0 to 1. */
const lightOf = ({ fill }: FabricObject): number => {
  const [red, green, blue, alpha] = new Color(typeof fill === 'string' ? fill : 'white').getSource();
  return 1 - alpha + (alpha * (red + green + blue)) / 765;
};

const isWhite = (object: FabricObject): boolean =>
  object instanceof IText && !object.stroke && object.text.trim() !== '' && lightOf(object) > 0.94;

/** How light the label is at a place below the object, from 0 to 1. */
const lightBelow = (part: Part, place: Place, { parts }: LabelParts): number => {
  const lower = parts.slice(0, parts.indexOf(part)).map(({ object }) => object);
  const below = lower.filter((object) => areTouching([place], [boxOf(object)]));
  if (below.length === 0) return 1;
  const { data } = drawnAt(place, below);
  let dark = 0;
  for (let at = 0; at < data.length; at += 4)
    dark += ((765 - data[at]! - data[at + 1]! - data[at + 2]!) * data[at + 3]!) / 255;
  return 1 - dark / 765 / (data.length / 4);
};

/** From here on, a colour is a tint that a text can be read on. */
const PALE = 0.63;

/** Whether a part can't be read any more because of another one. `isAbove`: that also hides it where it is white. */
const isHidden = ({ object, config }: Part, { object: other }: Part, isAbove: boolean): boolean => {
  const most = (length: number) => (place: Place) => mostInk(place, other, isAbove, length);
  if (!isStraightText(object)) {
    const box = boxOf(object);
    const upright: Place = [box[3], box[0], box[1], box[2]];
    // One row of a linear code is enough to read it, and a bar of which nothing is left to lose it.
    const isLost = (place: Place) => most(0.02)(place) > 0.9;
    if (!config.maintainRatio) return isLost(config.rotate === 'R' || config.rotate === 'L' ? upright : box);
    return [box, upright].some(isLost) || most(1)(box) > 0.15;
  }
  if (!hasWords(object)) return false;
  if (isStraightText(other)) {
    const isShadow = object.text === other.text;
    const areAlike = lightOf(object) > PALE === lightOf(other) > PALE;
    return !isShadow && areAlike && hasWords(other) && areTouching(placesOf(object), placesOf(other));
  }
  if (!isAbove && isWhite(object)) return false;
  // Thin lines leave the letters to be read.
  const least = other instanceof FabricImage || other instanceof IText ? 0.2 : 0.5;
  return placesOf(object).some((line) => most(1)(line) > least);
};

const hasWords = ({ text }: IText): boolean => /[\p{L}\p{N}]/u.test(text);

/** How much of a place an object fills, from 0 to 1, where it fills most. `length`: of the part that counts, in heights. */
const mostInk = (place: Place, object: FabricObject, isAbove: boolean, length: number): number => {
  if (!areTouching([place], [boxOf(object)])) return 0;
  const { data, width, height } = drawnAt(place, [object]);
  const columns = Array.from({ length: width }, (_, x) => {
    let dots = 0;
    for (let at = x * 4; at < data.length; at += width * 4) {
      const isDark = data[at]! + data[at + 1]! + data[at + 2]! < 765 * PALE;
      if (data[at + 3]! > 127 && (isAbove || isDark)) dots++;
    }
    return dots;
  });
  const span = Math.min(width, Math.max(1, Math.round(height * length)));
  let dots = 0;
  let most = 0;
  for (const [x, column] of columns.entries()) {
    dots += column - (columns[x - span] ?? 0);
    most = Math.max(most, dots);
  }
  return most / span / height;
};

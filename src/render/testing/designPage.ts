import regularFont from '@expo-google-fonts/source-sans-pro/SourceSansPro_400Regular.ttf?url';
import boldFont from '@expo-google-fonts/source-sans-pro/SourceSansPro_700Bold.ttf?url';
import { DEFAULT_FONT_ID, FontKindBuiltIn } from '../../model/constants';
import {
  AppStateRecord,
  type CanvasObjectRecord,
  CanvasRecord,
  type FontEntry,
  FontMapRecord,
  VariableRecord,
} from '../../model/records';
import { CanvasManager } from '../CanvasManager';
import { LabelSizeShapeHandler } from '../label/LabelSizeShapeHandler';

// The ground for tests of a design window's canvases: an empty page of a design, and two fonts. Tests replace
// `fileUrl` by the identity, so that the fonts come from the test's own server.

export const BOLD_FONT_ID = 'test-bold';

const font = (uuid: string, path: string, style: string): FontEntry => ({
  uuid,
  v1: uuid,
  name: `Source Sans Pro ${style}`,
  computedStyle: 'normal',
  raw: {
    path,
    postscriptName: `SourceSansPro-${style}`,
    family: 'Source Sans Pro',
    style,
    weight: 100,
    width: 5,
    italic: false,
    monospace: false,
    kind: FontKindBuiltIn,
  },
  canonical: null,
});

export const testFonts = FontMapRecord({
  data: {
    [DEFAULT_FONT_ID]: font(DEFAULT_FONT_ID, regularFont, 'Regular'),
    [BOLD_FONT_ID]: font(BOLD_FONT_ID, boldFont, 'Bold'),
  },
  idToBoldID: { [DEFAULT_FONT_ID]: BOLD_FONT_ID, [BOLD_FONT_ID]: BOLD_FONT_ID },
});

export const openDesignPage = (): void => {
  LabelSizeShapeHandler.destroyInstance();
  CanvasManager.destroyInstances();
  const ids = ['background', 'animation', 'user', 'ruler'];
  const canvases = ids.map((id) => `<canvas id="canvas-id-${id}"></canvas>`).join('');
  document.body.innerHTML = `
    <div id="label" style="width:1000px;height:700px;overflow:auto">
      <div><div style="position:sticky;top:0;left:0;width:1000px;height:700px;overflow:hidden">${canvases}</div></div>
    </div>`;
};

/** A window's state with a design of these objects, which lie on the user canvas, and variables. */
export const designState = (
  objects: readonly CanvasObjectRecord[],
  variables: Readonly<Record<string, string>> = {},
  changes: Partial<AppStateRecord> = {},
): AppStateRecord => {
  const records = Object.entries(variables).map(([name, value]) => VariableRecord({ name, value }));
  const record = CanvasRecord({ objects, variables: records, variablesCached: records });
  const present = CanvasManager.getUserInstance().bumpCanvasRecordUuid(record);
  const canvasRecord = { past: [], present, future: [], marker: present };
  return AppStateRecord({ fonts: testFonts, canvasRecord, ...changes });
};

// How a photo of a face is cropped and judged.

export interface Range {
  readonly min: number;
  readonly max: number;
}

export interface QualityGates {
  readonly minBrightness: number;
  readonly minSharpness: number;
  readonly faceCoverage: Range;
  readonly maxRollAngle: number;
}

export interface FaceCaptureSettings {
  readonly aspectRatio: { readonly width: number; readonly height: number };
  /** Room on each side of the face, as a part of the face's size. */
  readonly padding: number;
  /** Room above and below the face, as a part of the photo's height. */
  readonly topPadding?: number;
  readonly bottomPadding?: number;
  /** Any other text keeps the background. */
  readonly backgroundMode: string;
  readonly qualityGates: QualityGates;
}

export interface FaceCaptureConfig extends Partial<FaceCaptureSettings> {
  readonly preset?: string;
}

const gates = (
  minBrightness: number,
  minSharpness: number,
  min: number,
  max: number,
  maxRollAngle: number,
): QualityGates => ({ minBrightness, minSharpness, faceCoverage: { min, max }, maxRollAngle });

export const DEFAULT_CONFIG: FaceCaptureSettings = {
  aspectRatio: { width: 4, height: 5 },
  padding: 0.15,
  backgroundMode: 'white',
  qualityGates: gates(60, 50, 0.3, 0.85, 5),
};

export const PRESET_CONFIGS: Readonly<Record<string, FaceCaptureSettings>> = {
  ICAO: {
    aspectRatio: { width: 4, height: 5 },
    padding: 0.1,
    backgroundMode: 'white',
    qualityGates: gates(70, 60, 0.7, 0.8, 3),
  },
  EVENT_BADGE: {
    aspectRatio: { width: 3, height: 4 },
    padding: 0.2,
    backgroundMode: 'transparent',
    qualityGates: gates(50, 40, 0.4, 0.9, 8),
  },
};

/** What the caller leaves open comes from the preset, then from the defaults. */
export const mergeConfig = ({ preset = '', ...given }: FaceCaptureConfig): FaceCaptureSettings => ({
  ...DEFAULT_CONFIG,
  ...(Object.hasOwn(PRESET_CONFIGS, preset) && PRESET_CONFIGS[preset]),
  ...given,
});

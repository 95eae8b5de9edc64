// Keys of printer settings and capabilities. Design files and the settings file hold them.

// Application settings that are named by a constant.
export const PRINTER_SOURCE_USB = 'PRINTER_SOURCE_USB';
export const PRINTER_SOURCE_SYSTEM = 'PRINTER_SOURCE_SYSTEM';
export const PRINTER_SOURCE_NETWORK_IPP = 'PRINTER_SOURCE_NETWORK_IPP';
export const PRINTER_SOURCE_SHOW_HINTS = 'PRINTER_SOURCE_SHOW_HINTS';
export const PRINTER_IGNORE_MISSING = 'PRINTER_IGNORE_MISSING';
export const RESTORE_WINDOW_SIZE = 'RESTORE_WINDOW_SIZE';
export const DEFAULT_FONT = 'DEFAULT_FONT';
export const SHOW_DIMENSIONS = 'SHOW_DIMENSIONS';

// What the user set for one printer, kept by the printer manager and laid over the printer's capabilities.
export const PRINTER_SETTINGS_NICKNAME = 'NICKNAME';
export const PRINTER_SETTINGS_PDF_COPIES = 'PDF_COPIES';
export const PRINTER_SETTINGS_NETWORK_SHARE = 'NETWORK_SHARE';
export const DEFAULT_SPEED = 'DEFAULT_SPEED';
export const DEFAULT_DARKNESS = 'DEFAULT_DARKNESS';
export const CUT_MODE_DEFAULT = 'CUT_MODE_DEFAULT';
export const SYSTEM_PRINTERS = 'SYSTEM_PRINTERS';
/** The printer's own defaults, where the user's settings lie over them. */
export const OWN_DEFAULTS = 'OWN_DEFAULTS';

// A design's settings for printing: what prints.
export const PRINTER_ROWS = 'PRINTER_ROWS';
/** The same text where rows were chosen in their table, and so are meant themselves and not their numbers. */
export const PRINTER_ROWS_CHOSEN = 'PRINTER_ROWS_CHOSEN';
export const PRINTER_COPIES = 'PRINTER_COPIES';
/**
 * In design files only: the locale of the values once more. Versions that don't know it save the settings for printing as
 * they were, and drop what else is new to them.
 */
export const VALUES_LOCALE = 'VALUES_LOCALE';
export const PRINTER_SETS = 'PRINTER_SETS';
export const IGNORE_JOB_HANDLES_COPIES = 'IGNORE_JOB_HANDLES_COPIES';
export const USE_PRINTER_ORIENTATION = 'USE_PRINTER_ORIENTATION';
export const COLLATE_ROWS_AND_COPIES = 'COLLATE_ROWS_AND_COPIES';

// A design's settings for printing: how the printer prints it. Printers list the values they allow under the same keys.
export const DPI_MODE = 'DPI_MODE';
export const COLOR_MODE = 'COLOR_MODE';
export const COLOR_SPACE = 'COLOR_SPACE';
export const DARKNESS = 'DARKNESS';
export const SPEED = 'SPEED';
export const THERMAL_MODE = 'THERMAL_MODE';
export const PRINT_MODE = 'PRINT_MODE';
export const SENSOR_MODE = 'SENSOR_MODE';
export const CUT_MODE = 'CUT_MODE';
export const BROTHER_COLOR_MODE = 'BROTHER_COLOR_MODE';
export const DYMO_IGNORE_UNPRINTABLE_AREA = 'DYMO_IGNORE_UNPRINTABLE_AREA';

// A design's settings for printing: where the label lies.
export const GAP_AS_BLINE = 'GAP_AS_BLINE';
export const GAP_DISTANCE = 'GAP_DISTANCE';
export const GAP_OFFSET_DISTANCE = 'GAP_OFFSET_DISTANCE';
export const STOP_POSITION = 'STOP_POSITION';
export const BLACK_MARK_OFFSET = 'BLACK_MARK_OFFSET';

// The preview printer and the printers behind it.
export const MOCK_MODE = 'MOCK_MODE';
export const MOCK_IMAGE_QUALITY = 'MOCK_IMAGE_QUALITY';
export const MOCK_TARGET_PRINTER = 'MOCK_TARGET_PRINTER';
export const MOCK_TARGET_PRINTER_SETTINGS = 'MOCK_TARGET_PRINTER_SETTINGS';
export const MOCK_SAVE_LOCATION = 'MOCK_SAVE_LOCATION';
export const MOCK_SAVE_FILENAME = 'MOCK_SAVE_FILENAME';
export const PRINT_SETTINGS_WIN = 'PRINT_SETTINGS_WIN';
export const PRINT_SETTINGS_WIN_COMPAT = 'PRINT_SETTINGS_WIN_COMPAT';
export const PRINT_PAPER_ID = 'PRINT_PAPER_ID';
export const CUPS_DRIVER_OPTIONS = 'CUPS_DRIVER_OPTIONS';

// The page layout of sheet output.
export const SHEET_NAME = 'SHEET_NAME';
export const SHEET_DIRECTION = 'SHEET_DIRECTION';
export const SHEET_PRINT_DEBUG = 'SHEET_PRINT_DEBUG';
export const SHEET_PRINT_SKIP = 'SHEET_PRINT_SKIP';
export const SHEET_SIZE_SCALE = 'SHEET_SIZE_SCALE';
export const SHEET_SIZE_HEIGHT = 'SHEET_SIZE_HEIGHT';
export const SHEET_SIZE_WIDTH = 'SHEET_SIZE_WIDTH';
export const SHEET_MARGIN_LEFT = 'SHEET_MARGIN_LEFT';
export const SHEET_MARGIN_RIGHT = 'SHEET_MARGIN_RIGHT';
export const SHEET_MARGIN_TOP = 'SHEET_MARGIN_TOP';
export const SHEET_MARGIN_BOTTOM = 'SHEET_MARGIN_BOTTOM';
export const SHEET_SPACING_H = 'SHEET_SPACING_H';
export const SHEET_SPACING_V = 'SHEET_SPACING_V';

// Dither fields of the label configuration.
export const DITHER_KIND = 'ditherKind';
export const DITHER_CONFIG = 'ditherConfig';
export const DITHER_CONFIG_THRESHOLD_VALUE = 'DITHER_CONFIG_THRESHOLD_VALUE';

// What a printer can do.
export const tuneableX = 'tuneableX';
export const tuneableY = 'tuneableY';
export const stopPositionable = 'stopPositionable';
export const blackMarkOffsetPositionable = 'blackMarkOffsetPositionable';
export const gapPositionable = 'gapPositionable';
export const JOB_HANDLES_COPIES = 'JOB_HANDLES_COPIES';
export const JOB_HANDLES_MULTI_LABELS = 'JOB_HANDLES_MULTI_LABELS';
export const PRINT_PAPERS_LIST = 'PRINT_PAPERS_LIST';
export const NETWORK_IP_ADDRESS = 'NETWORK_IP_ADDRESS';
export const NETWORK_MAC_ADDRESS = 'NETWORK_MAC_ADDRESS';

// Printer commands.
export const CMD_CALIBRATE_MEDIA_AUTO = 'CMD_CALIBRATE_MEDIA_AUTO';
export const CMD_CALIBRATE_MEDIA_REFLECTIVE = 'CMD_CALIBRATE_MEDIA_REFLECTIVE';
export const CMD_CALIBRATE_MEDIA_SEE_THROUGH = 'CMD_CALIBRATE_MEDIA_SEE_THROUGH';
export const CMD_GAP_SENSITIVITY_OVERRIDE_1 = 'CMD_GAP_SENSITIVITY_OVERRIDE_1';
export const CMD_POWER_ON_RESET = 'CMD_POWER_ON_RESET';
export const CMD_NETWORK_RESET = 'CMD_NETWORK_RESET';
export const CMD_MEMORY_RESET = 'CMD_MEMORY_RESET';
export const CMD_RESUME = 'CMD_RESUME';
export const CMD_UPGRADE = 'CMD_UPGRADE';

export const SHEET_SIZE_DEFAULT_INCH = { height: 11, width: 8.5 } as const;

/** Begins the id of a custom paper size on macOS. */
export const CUPS_CUSTOM_PAPER_PREFIX = '__cp_';

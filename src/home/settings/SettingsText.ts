import { getPlatform } from '../../lib/identity';

/** The name of the settings, as the system's other programs call them. */
export const SettingsText = getPlatform() === 'Mac' ? 'Preferences' : 'Settings';

/** The panes of the settings and help modal, in the order of its tabs. Menus of the main process name them too. */
export const SettingsPaneIndex = 0;
export const HelpPaneIndex = 1;
export const AboutPaneIndex = 2;
export const UpdatePaneIndex = 4;

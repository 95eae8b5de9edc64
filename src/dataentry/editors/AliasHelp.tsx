/**
 * Shows a fixed sentence of help; it reads and changes nothing.
 */
export const AliasHelp = () => (
  <p className="help-text">Aliases assign a variable to areas of a label design.</p>
);

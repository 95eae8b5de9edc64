/** The versions and what each brought, newest first. */
export const changelogMarkdown = `
<h4>4.14.2</h4>
<ul>
<li>See each label as it prints: texts, barcodes and pictures with the values of each row</li>
<li>Print on label printers, on sheets, as PDF and as pictures</li>
<li>Find your designs again on Home, by their pictures</li>
<li>Let other programs print, over HTTP, MQTT and links</li>
</ul>
`;

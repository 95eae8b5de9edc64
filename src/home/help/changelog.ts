/** The versions and what each brought, newest first. */
export const changelogMarkdown = `
<h4>4.14.2</h4>
<ul>
<li>Design labels with texts, barcodes, pictures and shapes</li>
<li>Fill labels from spreadsheets and other data files</li>
<li>Print on label printers, on sheets, as PDF and as pictures</li>
<li>Find your designs again on Home, by their pictures</li>
</ul>
`;

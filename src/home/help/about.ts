/** What the application is for and who makes it. */
export const aboutMarkdown = `
<h1>About Tavrel</h1>
<p>Tavrel designs labels and prints them: on label printers, on sheets, as PDF and as pictures.</p>
<p>A label takes its texts, barcodes and pictures from your data, so one design serves every product, parcel and
sample.</p>
<p>Tavrel is made by Orvane. Tell us what would make your work easier: we read every message.</p>
`;

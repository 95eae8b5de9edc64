import { SUPPORT_EMAIL } from '../../lib/identity';

/** The agreement. A change of its date asks every user to accept it again. */
export const eulaMarkdown = `
<h1>End User License Agreement</h1>
<p>Last updated: January 1, 2027</p>

<h2>This agreement</h2>
<p>This agreement is made between you and Orvane, the maker of Tavrel ("the application"). By using the application
you accept it. If you use the application for a company, you accept it on that company's behalf. If you do not agree,
do not use the application.</p>

<h2>What you may do</h2>
<p>Orvane gives you the right to install the application and to use it for your private and business work. This right
is not exclusive and cannot be passed on.</p>
<p>You may not:</p>
<ul>
<li>sell, rent or lend the application, or pass on copies of it;</li>
<li>remove notices of copyright from it;</li>
<li>use it to print what the law forbids, such as false identity papers or false marks of safety.</li>
</ul>

<h2>Your designs and data</h2>
<p>Your designs, your data and what you print belong to you. They stay on your computer and in the places that you
choose: the application sends no data to Orvane or to anyone else. It reads from the internet only what you link in a
design, and looks for new versions only where an address for them is set.</p>

<h3>Usage data</h3>
<p>This version sends no usage data, whatever the settings say. Should a later version do so, it will only while you
allow it in the settings, and never send texts or pictures of your labels.</p>

<h2>Parts made by others</h2>
<p>The application contains software made by others. Their licenses are shown with this agreement and hold for those
parts.</p>

<h2>Check what you print</h2>
<p>A label can decide about health, safety and money. You are responsible for checking that your labels are correct and
complete, that their barcodes can be read, and that they satisfy the rules of your trade.</p>

<h2>Warranty and liability</h2>
<p>The application is provided as it is, without warranty of any kind, as far as the law allows. As far as the law
allows, Orvane is not liable for lost profit, lost data, wrongly printed labels or other damage that follows from the
use of the application.</p>

<h2>End and changes</h2>
<p>This agreement holds until it is ended. It ends when you break it; you then have to delete the application. When
this agreement changes, the application shows you the new text and asks you to accept it.</p>

<h2>Contact</h2>
<p>Orvane, ${SUPPORT_EMAIL}</p>
`;

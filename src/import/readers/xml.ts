import { decodeXML } from 'entities';

// The XML that spreadsheet programs write: regular, but large. It is searched, not built into a tree.

export const unescapeXml = (text: string): string =>
  text.includes('<![CDATA[')
    ? // What stands there is written as it is.
      text
        .split(/<!\[CDATA\[(.*?)\]\]>/s)
        .map((part, index) => (index % 2 ? part : unescaped(part)))
        .join('')
    : unescaped(text);

const unescaped = (text: string): string => {
  const plain = text.includes('&') ? decodeXML(text) : text;
  // Spreadsheets write control characters so.
  return plain.includes('_x')
    ? plain.replace(/_x([\da-f]{4})_/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
    : plain;
};

/** An attribute of a tag; null without it. */
export const attribute = (tag: string, name: string): string | null => {
  const [, double, single] = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`).exec(tag) ?? [];
  const value = double ?? single;
  return value === undefined ? null : unescapeXml(value);
};

/** The opening tags of that name, whatever their namespace is called. */
export const tagsOf = (xml: string, name: string): string[] =>
  xml.match(new RegExp(`<(?:\\w+:)?${name}(?=[\\s/>])[^>]*>`, 'g')) ?? [];

/** The elements of that name with all that they hold. None of them holds another one. */
export const elementsOf = (xml: string, name: string): string[] =>
  xml.match(new RegExp(`<(?:\\w+:)?${name}(?:\\s[^>]*?)?(?:/>|>.*?</(?:\\w+:)?${name}>)`, 'gs')) ?? [];

/** The texts within, without what tells how to pronounce them. */
export const textIn = (xml: string): string => {
  const spoken = xml.includes('rPh') ? xml.replace(/<(\w+:)?rPh[\s>].*?<\/(\w+:)?rPh>/gs, '') : xml;
  let text = '';
  for (const [, , content] of spoken.matchAll(/<(\w+:)?t(?:\s[^>]*?)?>(.*?)<\/(?:\w+:)?t>/gs))
    text += content;
  return unescapeXml(text);
};

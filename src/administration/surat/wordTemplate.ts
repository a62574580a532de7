import Docxtemplater from 'docxtemplater';
import PizZip from 'pizzip';

export const DOCX_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

/** Word cuts a code into several pieces when somebody corrects a letter in it. */
const textOf = (bytes: ArrayBuffer) =>
  (new PizZip(bytes).file('word/document.xml')?.asText() ?? '')
    .replace(/<\/w:p>/g, '\n')
    .replace(/<[^>]*>/g, '');

/** The codes in a template's text, such as `{nama}`, in the order in which they first stand there. */
export const scanTemplateVariables = (bytes: ArrayBuffer): string[] => [
  ...new Set([...textOf(bytes).matchAll(/\{(\w+)\}/g)].map(([, word]) => word!)),
];

/** What was meant for a code and is none: nobody could fill it in, and the letter would go out with a dash. */
export const misspeltCodes = (bytes: ArrayBuffer): string[] =>
  [...textOf(bytes).matchAll(/\{[^{}\n]*\}?/g)]
    .map(([code]) => code)
    // Repeated parts begin and end with a sign.
    .filter(code => !/^\{[#^/]?\w+\}$/.test(code));

/** Signs that no XML may hold. They come along unseen with a name that was pasted. */
const UNWRITABLE = /[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu;

/** The template with its codes replaced; one that nobody has a value for becomes "-". */
export function fillTemplate(bytes: ArrayBuffer, values: Record<string, string>): Blob {
  const document = new Docxtemplater(new PizZip(bytes), {
    paragraphLoop: true,
    linebreaks: true,
    nullGetter: () => '-',
  });
  const written = Object.entries(values).map(([code, value]) => [code, value.replace(UNWRITABLE, '')]);
  document.render(Object.fromEntries(written));
  return document.getZip().generate({ type: 'blob', mimeType: DOCX_TYPE, compression: 'DEFLATE' }) as Blob;
}

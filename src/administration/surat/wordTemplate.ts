import Docxtemplater from 'docxtemplater';
import PizZip from 'pizzip';

export const DOCX_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

/** The codes in a template's text, such as `{nama}`, in the order in which they first stand there. */
export function scanTemplateVariables(bytes: ArrayBuffer): string[] {
  const text = new PizZip(bytes).file('word/document.xml')?.asText() ?? '';
  // Word cuts a code into several pieces when somebody corrects a letter in it.
  const found = text.replace(/<[^>]*>/g, '').matchAll(/\{(\w+)\}/g);
  return [...new Set([...found].map(([, word]) => word!))];
}

/** The template with its codes replaced; one that nobody has a value for becomes "-". */
export function fillTemplate(bytes: ArrayBuffer, values: Record<string, string>): Blob {
  const document = new Docxtemplater(new PizZip(bytes), {
    paragraphLoop: true,
    linebreaks: true,
    nullGetter: () => '-',
  });
  document.render(values);
  return document.getZip().generate({ type: 'blob', mimeType: DOCX_TYPE, compression: 'DEFLATE' }) as Blob;
}

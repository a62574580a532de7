const UNPRINTABLE = /[^\n\r\t\x20-\x7e\xa0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/gu;

const SIGNS: Record<string, string> = {
  '≥': '>=',
  '≤': '<=',
  '≠': '!=',
  '≈': '~',
  '−': '-',
  '→': '->',
  '←': '<-',
  '√': 'akar ',
  π: 'pi',
};

/**
 * Text for the built-in fonts of the PDF writer. They hold Western letters only and print any other sign as two wrong
 * ones: signs with a plain form take it, pictures go, and a question mark stands for the rest.
 */
export function pdfText(text: string): string {
  return text.replace(UNPRINTABLE, sign => {
    const plain = SIGNS[sign] ?? sign.normalize('NFKC');
    if (plain !== sign) return plain.replace(UNPRINTABLE, '?');
    return /[\p{Extended_Pictographic}\p{Mark}\p{Format}\p{Emoji_Modifier}]/u.test(sign) ? '' : '?';
  });
}

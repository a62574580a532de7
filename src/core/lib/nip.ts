const between = (text: string, from: number, to: number) => +text >= from && +text <= to;

/**
 * The text, trimmed, when it reads as a civil-servant number: birth date, month of appointment, sex and serial
 * number in 18 digits. Other numbers of staff (identity numbers, school numbers) give the empty text.
 */
export function validNipOrEmpty(value: unknown): string {
  const text = String(value ?? '').trim();
  if (!/^[\d\s.-]+$/.test(text)) return '';
  const parts = /^(\d{4})(\d\d)(\d\d)(\d{4})(\d\d)[12]\d{3}$/.exec(text.replace(/\D/g, ''));
  if (!parts) return '';
  const [, birthYear = '', birthMonth = '', birthDay = '', year = '', month = ''] = parts;
  const valid =
    between(birthYear, 1930, 2030) &&
    between(birthMonth, 1, 12) &&
    between(birthDay, 1, 31) &&
    between(year, 1950, 2099) &&
    (between(month, 1, 12) || month === '21');
  return valid ? text : '';
}

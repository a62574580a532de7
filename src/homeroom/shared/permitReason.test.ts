/*
 * Checks that the cleaned words and the proof link come from separate patterns.
 */
import { expect, it } from 'vitest';
import { cleanPermitReason, extractProofUrl } from './permitReason';

// Cleaning wants "| Bukti: " exactly, extraction doesn't: "|Bukti:" still yields its link but
// stays in the words.
it.each([
  ['[Dispensasi Ortu]: Demam | Bukti: https://foto.id/a.jpg', 'Demam ', 'https://foto.id/a.jpg'],
  ['Demam |Bukti: https://foto.id/a.jpg', 'Demam |Bukti: https://foto.id/a.jpg', 'https://foto.id/a.jpg'],
  ['Demam | Bukti: javascript:alert(1)', 'Demam | Bukti: javascript:alert(1)', null],
  [null, '-', null],
])('reads the words and the letter from %j', (alasan, words, proof) => {
  expect(cleanPermitReason(alasan)).toBe(words);
  expect(extractProofUrl(alasan)).toBe(proof);
});

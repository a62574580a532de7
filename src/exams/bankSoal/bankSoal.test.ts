/*
 * Checks the helpers around question packages: telling which game some content is for, cleaning
 * stored content, splitting and joining titles, building prompts and parsing replies. The prompt
 * test feeds the prompt text to a sample generator and detects the game of what comes back, so
 * prompts and detection are held to the same shapes.
 */
import { expect, test } from 'vitest';
import { sampleQuestions } from '../../../backend/stand-ins/sample-questions.ts';
import { detectGameType, GAME_TYPES, type GameType, joinTitle, readContent, splitTitle } from './content';
import { buildBankSoalPrompt, parseAiJsonReply } from './prompts';

// The first entry with fields decides, so a list led by a category is a Jeopardy board whatever
// follows. An answer must be a real boolean: the text 'true' gives null.
test.each([
  [{ question: 'Sebutkan…', answers: [], soal: 'x' }, 'FAMILY_100'],
  [
    [
      { name: 'Sains', questions: [] },
      { soal: 'x', opsi: {}, jawaban: 'A' },
    ],
    'JEOPARDY',
  ],
  [[{ soal: 'x', opsi: { A: '' }, jawaban: 'A' }], 'MULTIPLE_CHOICE'],
  [[{ soal: 'x', jawaban: 'Benar' }], 'TRUE_FALSE'],
  [[{ t: '', a: false }], 'TRUE_FALSE'],
  [[{ question: 'x', isTrue: true }], 'TRUE_FALSE'],
  [[{ t: 'x', a: 'true' }], null],
  [[], null],
  [[null], null],
  [[null, { t: 'x', a: true }], 'TRUE_FALSE'],
  ['teks', null],
  [null, null],
])('%j is for %s', (content, type) => expect(detectGameType(content)).toBe(type));

// Nulls dropped from lists are counted at each depth, while a null field goes uncounted, hence 0
// for `a`. A type without a form keeps its nulls.
test.each([
  ['TRUE_FALSE', [null, { t: 'x', a: true }], [{ t: 'x', a: true }], 1],
  ['TRUE_FALSE', '[{"t":"x","a":null}]', [{ t: 'x' }], 0],
  ['JEOPARDY', [{ category: 'x', questions: [null, null] }], [{ category: 'x', questions: [] }], 2],
  ['MULTIPLE_CHOICE', null, [], 0],
  ['LAIN', { a: null }, { a: null }, 0],
])('leaves out what would stop the %s form: %j', (type, stored, content, skipped) => {
  expect(readContent(type, stored)).toEqual({ content, skipped });
});

// Empty brackets give an empty subject rather than null; an unclosed bracket leaves the title
// whole.
test.each([
  ['[Biologi]   Sel', 'Biologi', 'Sel'],
  ['[] Sel', '', 'Sel'],
  ['[Biologi Sel', null, '[Biologi Sel'],
  ['Sel', null, 'Sel'],
])('the title %j', (stored, mapel, title) => {
  expect(splitTitle(stored)).toEqual({ mapel, title });
});

test('the subject heads a title once', () => {
  expect(joinTitle('IPA', 'Zat')).toBe('[IPA] Zat');
  expect(joinTitle('IPA', '[IPA] Zat')).toBe('[IPA] Zat');
  expect(joinTitle('', 'Zat')).toBe('Zat');
});

test('each prompt names the form that its game reads, and only that', () => {
  const settings = {
    tingkat: 'SMP',
    kelas: '8',
    mapel: 'IPA',
    babTopik: 'Zat',
    taksonomiBloom: 'Acak (Campuran)',
    jumlahSoal: 10,
  };
  // Runs over the keys of `GAME_TYPES`, so a game added there is tested too.
  for (const gameType of Object.keys(GAME_TYPES) as GameType[]) {
    const { systemPrompt, userPrompt } = buildBankSoalPrompt({ ...settings, gameType });
    expect(detectGameType(sampleQuestions(`${systemPrompt} ${userPrompt}`)), gameType).toBe(gameType);
  }
  expect(buildBankSoalPrompt({ ...settings, gameType: 'LAIN' }).userPrompt).toBe('');
});

test('a reply may stand in a code fence, but not behind other words', () => {
  expect(parseAiJsonReply(' ```JSON\n[1]\n``` ')).toEqual([1]);
  expect(() => parseAiJsonReply('Berikut: ```json [1]```')).toThrow();
});

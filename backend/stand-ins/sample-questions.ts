/** Questions as the generator of the question bank would write them, one set per game, in the shape it asks for. */

const SURVEY = {
  question: 'Sebutkan hal yang paling sering dilupakan siswa saat berangkat ke sekolah!',
  answers: [
    { text: 'Buku PR', points: 34 },
    { text: 'Pulpen', points: 24 },
    { text: 'Topi', points: 16 },
    { text: 'Uang saku', points: 11 },
    { text: 'Botol minum', points: 8 },
  ],
};

/**
 * The values climb from 200 to 1000 in steps of 200 within the one category. The answers can be
 * checked by hand: 1.2 × 0.8 = 0.96, so 96%; 5 × 77 − 4 × 75 = 85; 1/3 + 1/6 = 1/2 of the tub per
 * hour, so 2 hours; and 1 to 25 holds five multiples of 5 plus a second 5 in 25, so 6 zeros.
 */
const JEOPARDY = [
  {
    category: 'Logika Angka',
    questions: [
      {
        value: 200,
        question:
          'Harga buku naik 20% lalu turun 20%. Dibanding semula, harganya kini menjadi berapa persen?',
        answer: '96%',
      },
      {
        value: 400,
        question: 'Rata-rata nilai empat siswa 75. Siswa kelima membuat rata-ratanya 77. Berapa nilainya?',
        answer: '85',
      },
      {
        value: 600,
        question: 'Dua keran mengisi bak dalam 3 jam dan 6 jam. Dibuka bersama, berapa lama bak itu penuh?',
        answer: '2 jam',
      },
      {
        value: 800,
        question:
          'Sebuah persegi diperbesar sehingga luasnya dua kali lipat. Sisinya menjadi berapa kali semula?',
        answer: 'Akar 2 kali',
      },
      {
        value: 1000,
        question: 'Berapa banyak angka nol berurutan di akhir hasil perkalian 1 × 2 × 3 × … × 25?',
        answer: '6',
      },
    ],
  },
];

/**
 * `jawaban` holds the letter of the right entry in `opsi`, not its text, so reordering the options
 * means changing the letter as well.
 */
const CHOICES = [
  {
    soal: 'Es batu di gelas penuh air mencair. Permukaan airnya…',
    opsi: { A: 'Tetap', B: 'Naik', C: 'Turun', D: 'Tumpah' },
    jawaban: 'A',
  },
  {
    soal: 'Kota paling timur berikut menyambut matahari lebih dulu.',
    opsi: { A: 'Makassar', B: 'Jayapura', C: 'Surabaya', D: 'Medan' },
    jawaban: 'B',
  },
  {
    soal: 'Bilangan prima terkecil yang lebih dari 20 adalah…',
    opsi: { A: '21', B: '22', C: '23', D: '27' },
    jawaban: 'C',
  },
  {
    soal: 'Kalimat "Ibu membeli sayur" berpola…',
    opsi: { A: 'S-P', B: 'S-P-K', C: 'P-S', D: 'S-P-O' },
    jawaban: 'D',
  },
  {
    soal: 'Tumbuhan membuat makanan terutama di bagian…',
    opsi: { A: 'Daun', B: 'Akar', C: 'Bunga', D: 'Biji' },
    jawaban: 'A',
  },
];

const TRUE_FALSE = [
  { t: 'Bulan memancarkan cahayanya sendiri pada malam hari.', a: false },
  { t: 'Setiap persegi juga merupakan belah ketupat.', a: true },
  { t: 'Paus bernapas dengan insang seperti ikan lain.', a: false },
  { t: 'Air laut membeku pada suhu yang lebih rendah daripada air tawar.', a: true },
  { t: 'Hasil kali dua bilangan negatif selalu negatif.', a: false },
];

/** The prompt alone tells which game is meant: it names the fields of the answer. */
export function sampleQuestions(prompt: string): unknown {
  // The tests run from top to bottom and the first match wins, so a prompt that names both this
  // game and `opsi` gets the survey. `.?` allows one character or none: "Family 100" and
  // "family100" both fit.
  if (/family.?100/i.test(prompt)) return SURVEY;
  if (/jeopardy/i.test(prompt)) return JEOPARDY;
  // The word boundaries keep longer words such as "opsional" from choosing this set.
  if (/\bopsi\b/i.test(prompt)) return CHOICES;
  if (/true.?false|benar.{0,5}salah/i.test(prompt)) return TRUE_FALSE;
  return undefined;
}

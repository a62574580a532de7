/**
 * Turns the generator's settings into two texts for the assistant and reads its reply back into a
 * value. The system prompt joins a common preamble, with the pupils, subject, topic and quality
 * rules, to a task that depends on the game type; the user prompt is that task's short request.
 * Each task spells out the JSON it wants in the field names that game detection looks for. Parsing
 * strips a code fence but does not check the shape of the value.
 */
export interface GeneratorSettings {
  tingkat: string;
  kelas: string;
  mapel: string;
  babTopik: string;
  taksonomiBloom: string;
  jumlahSoal: number;
  gameType: string;
}

/** The classes of each kind of school. */
export const LEVELS: Record<string, readonly string[]> = {
  SD: ['1', '2', '3', '4', '5', '6'],
  SMP: ['7', '8', '9'],
  SMA: ['10', '11', '12'],
  SMK: ['10', '11', '12'],
};

/**
 * A level chosen from here as `taksonomiBloom` stands word for word in the preamble, so rewording
 * one also changes what the assistant reads.
 */
export const BLOOM_LEVELS = [
  'Acak (Campuran)',
  'C1 (Mengingat)',
  'C2 (Memahami)',
  'C3 (Menerapkan)',
  'C4 (Menganalisis)',
  'C5 (Mengevaluasi)',
  'C6 (Mencipta)',
];

/**
 * The text keeps its line breaks and sits at the margin because indentation inside the template
 * would become part of the prompt.
 */
const preamble = ({ tingkat, kelas, mapel, babTopik, taksonomiBloom }: GeneratorSettings) =>
  `Anda adalah penyusun ahli instrumen evaluasi pendidikan tingkat lanjut untuk siswa ${tingkat} kelas ${kelas}, mata pelajaran ${mapel}.
Topik: "${babTopik}"
Tingkat taksonomi Bloom: ${taksonomiBloom}

INSTRUKSI ANTI-SLOP:
1. Jangan membuat soal yang terlalu umum, klise, atau mudah ditebak. Contoh buruk: "Apa ibu kota Indonesia?" dan "Siapa penemu bola lampu?".
2. Gunakan konteks dunia nyata, studi kasus, atau telaah analitis yang menuntut penalaran tingkat tinggi (HOTS).
3. Pengecoh harus sangat masuk akal dan dibangun dari miskonsepsi yang umum pada siswa, tidak pernah konyol atau tidak relevan.
4. Hindari kalimat robotik yang hanya mengantar ke daftar jawaban; tulis kalimat naratif atau berbasis kasus yang langsung ke inti masalah.
5. Tidak ambigu: spesifik, sahih secara akademik, dan tidak bias.
6. Pakai bahasa Indonesia sehari-hari yang luwes dan komunikatif sesuai usia siswa, tanpa kata yang kaku, puitis, atau terlalu akademis.`;

/**
 * `task` goes into the system prompt with the rules and the output form; `ask` becomes the user
 * prompt.
 */
interface Task {
  task: string;
  ask: string;
}

function taskOf({ gameType, mapel, babTopik, jumlahSoal }: GeneratorSettings): Task | null {
  // A count of 0 or NaN becomes 10. Only multiple choice and true/false use it: Family 100 asks
  // for one question, and Jeopardy for five categories of five clues.
  const count = jumlahSoal || 10;
  const about = `untuk mata pelajaran ${mapel}, khusus tentang topik "${babTopik}".`;
  switch (gameType) {
    // Asks for a single object, not an array; detection tells a survey from the other games by
    // that.
    case 'FAMILY_100':
      return {
        task: `TUGAS: buat satu pertanyaan survei bergaya Family 100 yang terfokus pada topik.
- Setiap jawaban harus cocok secara logis dengan pertanyaannya, dan tidak bersifat akademis.
- Pertanyaan diawali "Sebutkan..." dan dapat dijawab oleh 100 orang biasa.
- Setiap jawaban pendek (1 sampai 3 kata) dengan kata sehari-hari yang paling sering dipakai orang.
- Tidak ada dua jawaban yang bermakna sama, sinonim, atau variasi dari satu nama.
- Semua jawaban berasal dari satu zaman atau satu kategori dalam topik.
- Paling banyak 6 jawaban terpopuler, urut dari poin tertinggi (paling banyak 40) ke terendah (paling sedikit 2); jumlah semua poin paling banyak 100.
KELUARAN: JSON valid tanpa markdown, satu objek {"question": "...", "answers": [{"text": "...", "points": 0}]}`,
        ask: `Buatkan satu pertanyaan survei Family 100 yang masuk akal dan relevan ${about}`,
      };
    // Values run from 200 to 1000 here, while clues added by hand in the form start at 100 and
    // stop at 500.
    case 'JEOPARDY':
      return {
        task: `TUGAS: buat papan Jeopardy dengan tepat 5 kategori yang berbeda dan spesifik, diturunkan dari topik utama.
- Sedikitnya satu kategori, atau beberapa petunjuk, memuat numerasi (perhitungan, logika angka, atau penalaran kuantitatif) yang terkait dengan topik.
- Setiap kategori berisi tepat 5 petunjuk berjenjang bernilai 200, 400, 600, 800, dan 1000.
- Tidak ada soal hafalan atau trivia; semuanya menuntut penalaran tingkat tinggi.
- 200 dan 400: analisis konsep menengah, logika terapan, atau studi kasus yang menjebak.
- 600: pemecahan masalah kompleks, penalaran lanjut, atau sintesis dua konsep.
- 800 dan 1000: tingkat mahir (evaluasi kritis, soal olimpiade, teka-teki logika lanjut, atau anomali teoretis).
- Petunjuk kaya konteks naratif, dua sampai empat kalimat.
- Jawaban spesifik dan tajam: frasa, konsep, atau simpulan pendek tanpa bertele-tele.
KELUARAN: JSON array valid tanpa markdown [{"category": "...", "questions": [{"value": 200, "question": "...", "answer": "..."}]}]`,
        ask: `Buatkan lima kategori Jeopardy bermutu tinggi ${about}`,
      };
    case 'MULTIPLE_CHOICE':
      return {
        task: `TUGAS: buat ${count} soal dengan opsi A, B, C, D.
- Terfokus pada topik, konsisten dalam zaman dan konteks.
- Dibuat untuk keputusan cepat: soal paling banyak satu atau dua kalimat, opsi paling banyak satu sampai empat kata, tidak pernah berupa kalimat panjang.
- Pengecoh sangat menjebak: fakta yang benar atau populer secara umum, tetapi salah untuk konteks atau urutan waktu soal ini.
- Terapkan aturan mutu di atas dengan ketat namun ringkas.
KELUARAN: JSON array valid tanpa markdown [{"soal": "...", "opsi": {"A": "...", "B": "...", "C": "...", "D": "..."}, "jawaban": "huruf yang benar"}]`,
        ask: `Buatkan ${count} soal pilihan ganda HOTS ${about}`,
      };
    // `a` has to come back as a JSON boolean, since detection does not accept text such as "true"
    // there.
    case 'TRUE_FALSE':
      return {
        task: `TUGAS: buat ${count} pernyataan benar/salah.
- Tidak pernah berupa fakta sepele.
- Pernyataan menuntut pemahaman mendalam, menelaah mitos, atau membongkar miskonsepsi yang umum.
KELUARAN: JSON array valid tanpa markdown [{"t": "pernyataan", "a": true}]`,
        ask: `Buatkan ${count} soal benar/salah ${about}`,
      };
    // `gameType` is plain text, so other values can arrive; null then leaves the user prompt empty
    // and the system prompt with the preamble alone.
    default:
      return null;
  }
}

/** What the assistant is told: who it writes for, how well, and in which form. */
export function buildBankSoalPrompt(settings: GeneratorSettings): {
  systemPrompt: string;
  userPrompt: string;
} {
  const task = taskOf(settings);
  return {
    systemPrompt: [preamble(settings), task?.task].filter(Boolean).join('\n\n'),
    userPrompt: task?.ask ?? '',
  };
}

/** The value in a reply, which may stand in a code fence. Throws when there is none. */
export function parseAiJsonReply(text: string): unknown {
  // Trimmed first, because both patterns are tied to the ends of the text. A fenced [1] comes out
  // as the array [1], but words before the fence keep the first pattern from matching, and
  // `JSON.parse` throws.
  return JSON.parse(
    text
      .trim()
      .replace(/^```(json)?\s*/i, '')
      .replace(/\s*```$/, '')
      .trim(),
  );
}

/*
 * Turns the day's measures into the briefing on student discipline and worship: headline, tasks,
 * mood, three sections and four cards. It reads and counts nothing itself; the figures come ready
 * from `measures`. Two questions run through the texts: whether a count is above zero, and what
 * `rolls` says of how many classes have their attendance. A zero alone is therefore no reason for
 * praise, because it may only mean that nobody has written anything down yet.
 */
import { ifRecorded, NO_RECORDS } from '@/core/lib/coverage';
import type { LensBriefing } from './briefing';
import type { MeasuresOf } from './measures';
import { calmOr, moodOf, presentCard, shareOf, toldOr } from './wording';

/** Discipline and worship of the whole school. */
export function studentAffairsBriefing(measures: MeasuresOf<'waka_kesiswaan'>): LensBriefing {
  // `isRollTaken` guards the attendance figures in the headline and the first section: without it
  // they say that there are no records, where a bare 0% would read as if everybody were absent.
  const { date, isRollTaken, rolls, present, sick, leave, absent, studentTotal, rate } = measures;
  // `notes` appears in the headline alone. Tasks, sections and cards go by `violations`, so the
  // two numbers may differ within one briefing.
  const { gateLate, notes, violations, permits, dhuha, dzuhur } = measures;
  // Binds `rolls`, so that no praise below can be written without asking for the coverage.
  // `otherwise` is the sentence for a day on which the rolls don't bear the praise out.
  const praise = (text: string, otherwise?: string) => ifRecorded(rolls, text, otherwise);
  // With 3 late at the gate, 2 violations, nobody absent and no permits, two tasks are left, as
  // the conditions for the others give `false`. The mood is told of trouble because of the
  // latecomers, the gate card turns amber and the card of violations rose. Violations alone don't
  // count towards the mood: only lateness and absence do.
  return {
    headline: `Kedisiplinan Siswa: ${isRollTaken ? shareOf(measures) : 'Presensi Belum Masuk'}, ${gateLate} Terlambat di Gerbang, ${notes} Catatan Tatib`,
    actionItems: toldOr(
      praise(
        'Tingkat kedisiplinan siswa sangat baik. Tidak ada pelanggaran signifikan hari ini.',
        'Ringkasan lengkap setelah presensi semua kelas masuk.',
      ),
      gateLate > 0 &&
        `Lakukan penertiban dan pembinaan bagi ${gateLate} siswa yang terlambat tiba di gerbang.`,
      absent > 0 && `Investigasi bersama wali kelas terkait ${absent} siswa yang alpa/tanpa keterangan.`,
      permits > 0 &&
        `Verifikasi kepulangan/kembali untuk ${permits} siswa yang izin meninggalkan area sekolah.`,
      violations > 0 && `Tindak lanjuti ${violations} laporan pelanggaran tata tertib dan input poin sanksi.`,
    ),
    statusMood: moodOf(gateLate > 0 || absent > 0, rolls),
    sections: [
      [
        '📌 STATUS KEDISIPLINAN SISWA',
        `Monitoring kedisiplinan dan pembinaan karakter siswa pada hari ${date}${isRollTaken ? ` mencatat ${present} dari total ${studentTotal} siswa hadir (${rate}% kehadiran)` : ''}.`,
        `• Presensi Siswa: ${isRollTaken ? `${rate}% hadir (${present} hadir, ${sick} sakit, ${leave} izin, ${absent} alpa)` : NO_RECORDS}`,
        `• Keterlambatan Gerbang: ${gateLate > 0 ? `${gateLate} siswa terlambat ditertibkan di pos gerbang/piket` : calmOr(rolls, 'Nihil (seluruh siswa tiba tepat waktu sebelum bel masuk)')}`,
        `• Pelanggaran Tata Tertib: ${violations > 0 ? `${violations} laporan catatan tatib terdata` : calmOr(rolls, 'Nihil catatan pelanggaran tata tertib')}`,
        `• Pembiasaan Ibadah: Sholat Dhuha (${dhuha} siswa), Sholat Dzuhur (${dzuhur} siswa)`,
      ],
      [
        '🔍 ANALISIS KETERTIBAN & IBADAH',
        `• Kedisiplinan Gerbang: ${gateLate > 0 ? `Sebanyak ${gateLate} siswa terlambat telah diarahkan pembinaan awal di pos gerbang/piket sebelum masuk ke kelas.` : calmOr(rolls, 'Seluruh siswa tiba di sekolah tepat waktu sebelum bel masuk dibunyikan.')}`,
        `• Pelanggaran Tata Tertib: ${violations > 0 ? `Dihimpun ${violations} laporan pelanggaran; poin kedisiplinan telah disinkronkan ke rekap kesiswaan.` : calmOr(rolls, 'Nihil pelanggaran tata tertib hari ini; lingkungan sekolah aman dan tertib.')}`,
        `• Pembiasaan Ibadah: Sholat berjamaah diikuti oleh ${dhuha} siswa pada sholat Dhuha dan ${dzuhur} siswa pada sholat Dzuhur di musholla sekolah.`,
      ],
      [
        '💡 REKOMENDASI WAKA KESISWAAN',
        `1. ${gateLate > 0 ? `Lakukan pembinaan berkala bagi ${gateLate} siswa terlambat dan koordinasikan ke wali kelas masing-masing.` : praise('Pertahankan budaya disiplin hadir tepat waktu di seluruh jenjang kelas.', 'Dampingi kedatangan siswa di gerbang bersama petugas piket.')}`,
        `2. ${absent > 0 ? `Koordinasikan penelusuran ${absent} siswa alpa bersama wali kelas dan BK untuk mencegah potensi membolos.` : praise('Apresiasi kedisiplinan kehadiran siswa yang terjaga optimal hari ini.', 'Ingatkan wali kelas dan guru mengisi presensi siswa.')}`,
        '3. Tingkatkan pengawasan ketertiban pada jam istirahat serta keteraturan pelaksanaan ibadah berjamaah.',
      ],
    ],
    scorecardCards: [
      presentCard('Tingkat Kehadiran', measures, 'emerald'),
      { label: 'Terlambat Gerbang', value: gateLate, sub: 'Siswa', color: gateLate > 0 ? 'amber' : 'teal' },
      {
        label: 'Laporan Tatib',
        value: violations,
        sub: 'Pelanggaran',
        color: violations > 0 ? 'rose' : 'emerald',
      },
      { label: 'Sholat Dzuhur', value: dzuhur, sub: 'Siswa Hadir', color: 'indigo' },
    ],
  };
}

/*
 * Turns a digest into one block of text with WhatsApp's asterisks and underscores for bold and
 * italics. The role picks the heading, the mood picks the sign before the status, and the
 * remaining lines are joined in a fixed order.
 */
import type { NeloRole } from '../shared/neloRoleAccess';
import { formatTanggalPanjang } from '../shared/neloText';
import type { NeloDigest } from './digest';

/** Emoji that would otherwise be drawn as plain signs carry the selector. */
const SHIELD = '🛡\u{fe0f}';
const WARNING = '⚠\u{fe0f}';

const HEADINGS: Partial<Record<NeloRole, (kelas: string) => string>> = {
  waka_kurikulum: () => '📚 *LAPORAN EVALUASI KBM & AKADEMIK (Nelo AI)*',
  waka_kesiswaan: () => `${SHIELD} *LAPORAN KEDISIPLINAN & KESISWAAN (Nelo AI)*`,
  guru_bk: () => '💜 *RINGKASAN LAYANAN BIMBINGAN KONSELING (Nelo AI)*',
  wali_kelas: kelas => `📊 *RAPOR HARIAN KELAS ${kelas} (Nelo AI)*`,
  guru_mapel: () => '📖 *AGENDA MENGAJAR GURU (Nelo AI)*',
  staf_tu: () => '🏢 *LAPORAN ADMINISTRASI & LAYANAN TU (Nelo AI)*',
  admin_keuangan: () => '💰 *LAPORAN KAS & KEUANGAN SEKOLAH (Akuntan Nelo AI)*',
};

const SIGNS = { kritis: '🚨', perhatian: WARNING, aman: '✅' };

/** The digest as people paste it into a WhatsApp group. */
export function briefingReport(digest: NeloDigest): string {
  const { tipe, target_kelas, tanggal, status_mood, headline, ringkasan_narasi, action_items } = digest;
  // Roles without an entry, such as `kepala_sekolah`, get the school-wide heading. The class is
  // used by the `wali_kelas` heading alone.
  const heading = HEADINGS[tipe]?.(target_kelas ?? '') ?? '🏫 *EXECUTIVE BRIEFING SEKOLAH (Nelo AI)*';
  // Empty strings become blank lines. The action block brings its own closing blank, so without
  // items just one blank line stands before the signature.
  return [
    heading,
    `📅 *Tanggal:* ${formatTanggalPanjang(tanggal, { withDay: true })}`,
    `${status_mood ? SIGNS[status_mood] : '🕓'} *Status:* ${headline || '-'}`,
    '',
    '📝 *Ringkasan Nelo AI:*',
    ringkasan_narasi,
    '',
    ...(action_items.length > 0
      ? ['⚡ *Rekomendasi Tindak Lanjut:*', ...action_items.map(item => `• ${item}`), '']
      : []),
    '_Dianalisis secara otomatis oleh Nelo AI - TaviNelo Platform_',
  ].join('\n');
}

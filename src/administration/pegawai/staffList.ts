/*
 * Builds the printable staff list as one HTML string: letterhead, a table with a row per member,
 * and the signature block. The rows are joined by hand, so staff texts go through escapeHtml
 * first; otherwise a character such as an ampersand or angle bracket in a name would be read as
 * markup.
 */
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { generateMasterKopHtml, generateMasterSignatureHtml } from '@/core/documents/masterKopHtml';
import { escapeHtml } from '@/core/lib/html';
import type { StaffMember } from './staffMember';

const DOTS = '.'.repeat(40);

/**
 * Empty texts are dropped before joining, so they leave no blank line; if none remain, '-' is
 * printed. The break tags come in after escaping, or they would show up as text.
 */
const lines = (...texts: (string | null | undefined | false)[]) =>
  texts
    .map(text => (text ? escapeHtml(text) : ''))
    .filter(Boolean)
    .join('<br>') || '-';

const row = (member: StaffMember) => `<tr style="break-inside:avoid">
<td><b>${escapeHtml(member.nama)}</b><br>NIK: ${escapeHtml(member.nip_nik || '-')} • ${escapeHtml(member.jk || '-')}</td>
<td>${lines(member.no_hp || '-', member.alamat)}</td>
<td>${lines(member.jabatan_struktural || '-', member.mata_pelajaran && `Tugas Tambahan: ${member.mata_pelajaran}`)}</td>
<td>${member.status_aktif === false ? 'Non-Aktif' : 'Aktif'}</td>
</tr>`;

/**
 * Column widths in percent. They add up to 100 (30 + 34 + 24 + 12), so widening one means
 * narrowing another.
 */
const HEADS = [
  ['Profil Pegawai', 30],
  ['Kontak & Alamat', 34],
  ['Jabatan', 24],
  ['Status', 12],
] as const;

/** The staff list under the school's letterhead, for A4 across. */
export function staffListHtml(kop: MasterKopConfig, members: readonly StaffMember[]): string {
  const heads = HEADS.map(([title, share]) => `<th style="width:${share}%">${escapeHtml(title)}</th>`).join(
    '',
  );
  const signer = { nama: DOTS, nip: '-', jabatan: 'Petugas Administrasi' };
  return `${generateMasterKopHtml(kop, { title: 'DAFTAR PEGAWAI & GURU', subtitle: `Total: ${members.length} Pegawai` })}
<table style="width:100%;table-layout:fixed;font-size:9pt"><thead><tr>${heads}</tr></thead>
<tbody>${members.map(row).join('')}</tbody></table>
${generateMasterSignatureHtml(kop, signer)}`;
}

/*
 * Turns a stored counselling record into the HTML of a printed report. The text of the record is
 * tried as JSON first: a note in fields becomes a table and three paragraphs, while free text goes
 * whole into one bordered box. Note values and identity lines are escaped here; letterhead and
 * signature markup come from their own generators. Nothing is fetched, so letterhead, student
 * label, record and signer must be passed in ready. The on-screen view reads notes through the
 * same function.
 */
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { generateMasterKopHtml, generateMasterSignatureHtml } from '@/core/documents/masterKopHtml';
import { escapeHtml } from '@/core/lib/html';
import type { CounsellingNoteDetails, CounsellingRecord } from './bkApi';
import { capitalized } from './caseList';

/** A note in its fields, or null for free text, as older records hold it. */
export function readNote(catatan: string | null): Partial<CounsellingNoteDetails> | null {
  try {
    // Null becomes the empty string, which is not valid JSON, so a missing note lands in the catch
    // just like free text.
    const note: unknown = JSON.parse(catatan ?? '');
    // Free text can happen to be valid JSON: "12" parses to a number and "[1]" to an array, and
    // both must still count as free text. The fields themselves aren't checked, hence the Partial.
    return note && typeof note === 'object' && !Array.isArray(note) ? note : null;
  } catch {
    return null;
  }
}

/** "2026-03-05T09:30" becomes "05-03-2026". */
export function reportDay(tanggal: string | null): string {
  const [day = ''] = (tanggal ?? '').split('T');
  const parts = day.split('-');
  // Anything that doesn't split into three parts goes back as stored; null gives an empty string.
  return parts.length === 3 ? parts.reverse().join('-') : (tanggal ?? '');
}

export interface Signer {
  nama: string;
  nip: string;
}

interface CaseReport {
  kop: MasterKopConfig;
  student: string;
  urgency: string | null;
  record: CounsellingRecord;
  signer: Signer;
}

/**
 * Escaping comes first: the other way round, the inserted line breaks would be escaped too and
 * print as letters.
 */
const text = (value: unknown) => escapeHtml(value || '-').replaceAll('\n', '<br>');
const cell = 'style="padding:5px 8px;border:1px solid #94a3b8;vertical-align:top"';

function noteHtml(note: Partial<CounsellingNoteDetails>): string {
  const facts = [
    ['Tempat', note.tempat],
    ['Komponen Program', note.komponenProgram],
    ['Bidang Layanan', note.bidangLayanan],
    ['Bentuk Layanan', note.bentukLayanan],
  ];
  const parts = [
    ['Kondisi / Permasalahan:', note.kondisi],
    ['Hasil yang Ingin Dicapai:', note.hasil],
    ['Tindak Lanjut:', note.tindakLanjut],
  ];
  const rows = facts.map(
    ([label, value]) => `<tr><td ${cell}>${label}</td><td ${cell}>${text(value)}</td></tr>`,
  );
  const blocks = parts.map(
    ([label, value]) => `<p style="margin:12px 0 0"><b>${label}</b><br>${text(value)}</p>`,
  );
  return `<table style="width:100%;border-collapse:collapse">${rows.join('')}</table>${blocks.join('')}`;
}

/** The latest record of a case, on the school's paper. */
export function caseReportHtml({ kop, student, urgency, record, signer }: CaseReport): string {
  const note = readNote(record.catatan);
  const identity = [
    ['Nama Siswa', student],
    ['Tingkat Urgensi', capitalized(urgency)],
    ['Tanggal Terakhir', reportDay(record.tanggal)],
  ];
  const lines = identity.map(
    ([label, value]) =>
      `<tr><td style="width:150px">${label}</td><td style="width:12px">:</td><td>${escapeHtml(value)}</td></tr>`,
  );
  const free = `<div style="padding:10px;border:1px solid #94a3b8">${text(record.catatan)}</div>`;
  return `<div style="max-width:800px;margin:0 auto;font-family:Arial,sans-serif;font-size:12px;line-height:1.5;color:#000">
${generateMasterKopHtml(kop, { title: 'LAPORAN REKAM MEDIS KONSELING' })}
<table>${lines.join('')}</table>
<h3 style="margin:14px 0 6px;font-size:13px">Rincian Konseling</h3>
${note ? noteHtml(note) : free}
${generateMasterSignatureHtml(
  kop,
  { nama: signer.nama, nip: signer.nip, jabatan: 'Guru BK Konselor' },
  { rightTitle: '&nbsp;<br>Guru BK Konselor' },
)}
<p style="margin-top:16px;text-align:right;font-size:9px;font-style:italic">Dicetak melalui TaviNelo Platform</p>
</div>`;
}

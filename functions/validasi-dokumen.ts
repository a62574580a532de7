import {
  pickPrincipal,
  resolveMasterKop,
  type SchoolRow,
  type StaffRow,
  titleOfHead,
} from '../src/core/lib/letterhead.ts';
import { computeMapelScores, type ScoredRow } from '../src/grades/shared/bobotUtils.ts';
import { parseJsonOr } from '../src/grades/shared/eraportUtils.ts';
import { normalizePtsConfig } from '../src/reportcards/rules/ptsConfig.ts';
import {
  computeDataHash,
  decodeRaporToken,
  isRaporToken,
  type RaporToken,
} from '../src/reportcards/rules/raporStamp.ts';
import { pickNilaiPts } from '../src/reportcards/rules/scores.ts';
import type { RaporKind, Validation, ValidLetter, ValidRapor } from '../src/reportcards/rules/validation.ts';
import { SERVICE } from './caller.ts';
import { Refused, type ServerFunction, type Transaction } from './frame.ts';
import { isRecord, textOf } from './input.ts';

/** Typed codes that a school answers to within an hour. */
const MOST_TYPED = 20;
const TOO_MANY =
  'Kode rapor sekolah ini sudah terlalu sering diperiksa. Pindai kode QR pada rapor, atau coba lagi satu jam lagi.';
const NOTHING: Validation = { jenis: null };
const ID = /^[\w-]{4,128}$/;
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

interface LetterRow extends Omit<ValidLetter, 'jenis' | 'verifikator' | 'jabatan' | 'lampiran'> {
  keterangan: string | null;
  sebutanKepala?: string;
  namaSekolah?: string;
}

async function findLetter(tx: Transaction, id: string): Promise<ValidLetter | null> {
  const { rows } = await tx.query<LetterRow>(
    `select perihal, surat.jenis as jenis_surat, nomor_surat, tanggal, asal_tujuan, keterangan, file_url,
       pengaturan_persuratan ->> 'logoQR' as logo, pengaturan_persuratan ->> 'namaKepsek' as nama_kepsek,
       pengaturan_akademik -> 'kop_rapor' ->> 'sebutanKepala' as "sebutanKepala", nama_sekolah as "namaSekolah"
     from public.surat left join public.sekolah using (id_sekolah) left join public.config using (id_sekolah)
     where surat.id = $1`,
    [id],
  );
  if (!rows[0]) return null;
  const { keterangan, sebutanKepala, namaSekolah, ...letter } = rows[0];
  const note = parseJsonOr<unknown>(keterangan, null);
  const said = (key: string) => (isRecord(note) && textOf(note[key], 500)) || null;
  return {
    ...letter,
    jenis: 'surat',
    verifikator: said('verifikator'),
    jabatan: said('jabatan') ?? titleOfHead({ sebutanKepala, namaSekolah }),
    lampiran: said('lampiran'),
  };
}

interface Card extends RaporToken {
  /** As it was printed. */
  nama?: string | null;
  dicetak_pada?: string;
  /** Whether it was found by its own address, which nobody can work out. */
  isAddressed?: boolean;
}

/**
 * A check code is repeated by every print of the same student and period: the newest print is meant. Phones type it in small
 * letters, and people in groups of four.
 */
async function findPrint(tx: Transaction, typed: string): Promise<Card | null> {
  const isAddressed = UUID.test(typed);
  const id = isAddressed ? typed : typed.replace(/\s/g, '').toUpperCase();
  if (!ID.test(id)) return null;
  const { rows } = await tx.query<Card & { isValid: boolean }>(
    `select nis_siswa as nis, nama_siswa as nama, dicetak_pada::text, id_sekolah as "idSekolah", semester, tahun_ajaran as "tahunAjaran",
       coalesce(nullif(data_hash, ''), $1) as hash, status_valid is not false as "isValid"
     from public.log_dokumen_rapor where ${isAddressed ? 'id_dokumen = $1::uuid' : 'data_hash = $1'}
     order by dicetak_pada desc limit 1`,
    [id],
  );
  return rows[0]?.isValid ? { ...rows[0], isAddressed } : null;
}

/** Whoever knows a student's number can work out the check code: a school answers to few of them, whoever asks. */
async function countTyped(tx: Transaction, school: string): Promise<void> {
  // One at a time, or all that are sent together would find the count low.
  await tx.query('select pg_advisory_xact_lock(hashtext($1))', [`rapor ${school}`]);
  const { rows } = await tx.query(
    `with lama as (delete from layanan.kode_diperiksa where waktu < now() - interval '1 hour')
     insert into layanan.kode_diperiksa (id_sekolah) select $1 where (
       select count(*) from layanan.kode_diperiksa where id_sekolah = $1 and waktu >= now() - interval '1 hour'
     ) < ${MOST_TYPED} returning waktu`,
    [school],
  );
  if (rows.length === 0) throw new Refused(TOO_MANY, 429);
}

interface Archived {
  ringkasan_nilai?: { detail_mapel?: Record<string, number> };
}

interface Student {
  nis: string;
  /** Numbers that the student had before. */
  nis_lama: string[];
  nama: string;
  /** His class and its teacher as they were known when the card was printed: it says so for good. */
  kelas: string | null;
  wali: string | null;
  arsip: Archived | null;
  dicetak_oleh: string | null;
  keputusan_akhir: string | null;
  akademik: Record<string, unknown>;
  sekolah: SchoolRow | null;
}

/** The student and what the school says of the period; nothing when the newest print was withdrawn or there is none. */
async function readRecords(tx: Transaction, card: Card): Promise<Student | undefined> {
  const { rows } = await tx.query<Student>(
    `select siswa.nis, array(select lama from layanan.nis_lama where id_sekolah = $1 and baru = siswa.nis) as nis_lama,
       siswa.nama, dulu.kelas, arsip, coalesce(
         -- An archive keeps the name as it was written then.
         (select nama from layanan.wali_periode($1, $3, $4, cetak.pada)
           where kelas = layanan.nama_kelas(dulu.kelas) and (terarsip.wali is null or sebutan = terarsip.wali)),
         terarsip.wali) as wali,
       rekap.dicetak_oleh, rekap.detail_mapel ->> 'keputusan_akhir' as keputusan_akhir,
       coalesce(layanan.objek(pengaturan_akademik), '{}') as akademik, to_jsonb(sekolah) as sekolah
     from public.siswa
     left join public.rekap_rapor_semester rekap on rekap.id_sekolah = siswa.id_sekolah and rekap.nis = siswa.nis
       and rekap.tahun_ajaran = $3 and rekap.semester = $4
     left join public.config on config.id_sekolah = siswa.id_sekolah
     left join public.sekolah on sekolah.id_sekolah = siswa.id_sekolah
     cross join lateral (
       select coalesce($5, dicetak_pada) as pada, status_valid is not false as sah from public.log_dokumen_rapor
       where id_sekolah = $1 and nis_siswa = siswa.nis and tahun_ajaran = $3 and semester = $4
       order by dicetak_pada desc limit 1) as cetak
     cross join lateral (select layanan.objek(arsip_akademik) -> layanan.kunci_arsip($3, $4) as arsip) as entri
     cross join lateral (select case when exists (select from public.periode_sekolah
           where id_sekolah = $1 and tahun_ajaran = $3 and semester = $4 and ditutup_pada <= cetak.pada)
         or exists (select from layanan.periode_terbaru($1, cetak.pada) where (tahun_ajaran, semester) > ($3, $4))
       then arsip ->> 'wali_kelas' end as wali) as terarsip
     cross join lateral (select coalesce(
       (select kelas from layanan.anggota_periode($1, $3, $4, null, siswa.nis, cetak.pada)), rekap.kelas_saat_itu, siswa.kelas
     ) as kelas) as dulu
     where siswa.id_sekolah = $1 and cetak.sah
       and siswa.nis = coalesce((select baru from layanan.nis_lama where id_sekolah = $1 and lama = $2), $2)`,
    [card.idSekolah, card.nis, card.tahunAjaran, card.semester, card.dicetak_pada ?? null],
  );
  return rows[0];
}

const rowsOf = async <Row>(tx: Transaction, sql: string, values: unknown[]) =>
  (await tx.query<Row>(sql, values)).rows;

function average(marks: readonly number[]): string {
  if (marks.length === 0) return '-';
  return (marks.reduce((sum, mark) => sum + mark, 0) / marks.length).toFixed(1);
}

/** Mean and number of the subjects, as the card has them. After a purge the archive knows the final marks alone. */
async function figures(
  tx: Transaction,
  card: Card,
  { nis, akademik, arsip }: Student,
  tipe: RaporKind,
  kurikulum: string,
): Promise<Pick<NonNullable<ValidRapor['isi']>, 'rata_rata' | 'jumlah_mapel'>> {
  const rows = await rowsOf<ScoredRow>(
    tx,
    `select mapel, jenis, skor::float8 as skor from public.nilai
     where id_sekolah = $1 and nis = $2 and tahun_ajaran = $3 and semester = $4`,
    [card.idSekolah, nis, card.tahunAjaran, card.semester],
  );
  const subjects = computeMapelScores(rows, kurikulum, akademik.bobot_nilai);
  if (subjects.length === 0) {
    const archived = Object.values(arsip?.ringkasan_nilai?.detail_mapel ?? {}).map(Number);
    return { rata_rata: tipe === 'PTS' ? '-' : average(archived), jumlah_mapel: archived.length };
  }
  const { sumberNilai } = normalizePtsConfig(akademik.rapor_pts);
  const marks = subjects.map(subject =>
    tipe === 'PTS' ? pickNilaiPts(subject, sumberNilai) : subject.nilai_akhir,
  );
  return { rata_rata: average(marks), jumlah_mapel: subjects.length };
}

/** The number on the card, which its check code was made of: the student may have another one by now. */
async function printedNumber({ hash, semester, tahunAjaran, idSekolah }: Card, { nis, nis_lama }: Student) {
  for (const number of nis_lama)
    if ((await computeDataHash(number, semester, tahunAjaran, idSekolah)) === hash) return number;
  return nis;
}

async function describeCard(
  tx: Transaction,
  card: Card,
  tipe: RaporKind,
  kurikulum: string,
): Promise<Validation> {
  const records = await readRecords(tx, card);
  if (!records) return NOTHING;
  if (!card.isAddressed) await countTyped(tx, card.idSekolah);
  const staff = await rowsOf<StaffRow>(
    tx,
    `select nama, nip_nik, jabatan_struktural, status_aktif from public.pegawai
     where id_sekolah = $1 order by nama, id`,
    [card.idSekolah],
  );
  const { akademik, wali, dicetak_oleh } = records;
  const stored = [akademik.kop_rapor, akademik.master_kop].find(
    kop => isRecord(kop) && Object.keys(kop).length > 0,
  );
  const heads = staff.filter(({ jabatan_struktural }) => /kepala/i.test(jabatan_struktural ?? ''));
  const kop = resolveMasterKop(isRecord(stored) ? stored : null, records.sekolah, pickPrincipal(heads));
  return {
    jenis: 'rapor',
    nama: card.nama || records.nama,
    kelas: records.kelas,
    semester: card.semester,
    tahun_ajaran: card.tahunAjaran,
    hash: card.hash,
    sekolah: {
      namaSekolah: kop.namaSekolah,
      alamatSekolah: kop.alamatSekolah,
      kopUrl: kop.kopUrl,
      kopUrl2: kop.kopUrl2,
      sebutanKepala: kop.sebutanKepala,
      namaKepsek: kop.namaKepsek,
      nipKepsek: kop.nipKepsek,
    },
    isi: card.isAddressed
      ? {
          nis: await printedNumber(card, records),
          ...(await figures(tx, card, records, tipe, kurikulum)),
          keputusan_akhir:
            (tipe === 'SEMESTER' && card.semester === 'Genap' && records.keputusan_akhir) || null,
          wali_nama: wali || (dicetak_oleh !== 'Sistem' && dicetak_oleh) || 'Wali Kelas',
        }
      : null,
  };
}

/**
 * Whether a printed report card or a letter is genuine. The document's own address, which its QR code carries, shows what
 * stands on it; a code that is typed confirms no more than what its holder already has in hand.
 */
export const validasiDokumen: ServerFunction = async ({ body, limit, db }) => {
  limit(30, 60);
  const id = textOf(body.id).trim();
  const tipe = textOf(body.tipe).trim().toUpperCase() === 'PTS' ? 'PTS' : 'SEMESTER';
  const kurikulum = textOf(body.kur).trim().toUpperCase() === 'K13' ? 'K13' : 'MERDEKA';
  return db.as(SERVICE, async tx => {
    const letter = UUID.test(id) ? await findLetter(tx, id) : null;
    if (letter) return letter;
    const present = { semester: textOf(body.semester, 20), tahunAjaran: textOf(body.tahun_ajaran, 20) };
    const card = isRaporToken(id) ? await decodeRaporToken(id, present) : await findPrint(tx, id);
    return card ? describeCard(tx, card, tipe, kurikulum) : NOTHING;
  });
};

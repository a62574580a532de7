/*
 * Shows the latest record of a counselling case in a dialog, or prints it as a signed report. Both
 * ways start from the same lookup and answer a case without records with an info message. Printing
 * goes further: it resolves the counsellor's login to a name and staff number, fetches the
 * school's letterhead and hands everything to the report builder.
 */
import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf } from '@/core/backend/paged';
import type { RestsOn } from '@/core/backend/readAnew';
import { hybridPrintLater } from '@/core/documents/hybridPrint';
import { fetchMasterKopConfig } from '@/core/documents/masterKop';
import { spokenDay } from '@/core/lib/dates';
import { messageOf } from '@/core/lib/text';
import { Facts } from '@/ui/Facts';
import { bkApi, type CounsellingCase, type CounsellingRecord } from './bkApi';
import { caseReportHtml, readNote, type Signer } from './caseReport';

/**
 * Rests on the records coming oldest first, so the last one is the newest by date and then by
 * creation. Undefined when the case has no records or isn't found in that school, since the list
 * is empty in both cases.
 */
const latestRecord = async ({ id, id_sekolah }: CounsellingCase): Promise<CounsellingRecord | undefined> =>
  (await bkApi.getKronologisByKasus(id, id_sekolah)).at(-1);

/** Shows the latest record of a case; closed, nothing of it stays on the screen. */
export async function openRekamMedis(kasus: CounsellingCase, student: string): Promise<void> {
  dialogService.loading('Mengambil data rekam medis...');
  try {
    const record = await latestRecord(kasus);
    if (!record)
      return void dialogService.fire('Info', 'Belum ada rekam medis / kronologis untuk kasus ini.', 'info');
    void dialogService.fire({
      title: `Rekam Medis: ${student}`,
      width: 600,
      html: <RecordText record={record} />,
      confirmButtonText: 'Tutup',
    });
  } catch (error) {
    console.error(error);
    void dialogService.fire('Gagal', `Tidak dapat mengambil rekam medis. ${messageOf(error)}`, 'error');
  }
}

/** "29 Desember 2026, 10.15" */
const spokenTime = (tanggal: string | null) =>
  [spokenDay(tanggal), tanggal?.split('T')[1]?.slice(0, 5).replace(':', '.')].filter(Boolean).join(', ');

function RecordText({ record: { tanggal, catatan, guru_bk_id } }: { record: CounsellingRecord }) {
  const note = readNote(catatan);
  // Free text has no fields to lay out, so it is shown whole, and `whitespace-pre-wrap` keeps its
  // line breaks as typed. The counsellor appears here as the stored login, not as a name.
  if (!note)
    return (
      <div className="text-left text-ink">
        <Facts
          facts={[
            ['Tanggal:', spokenTime(tanggal)],
            ['Konselor:', guru_bk_id],
          ]}
        />
        <p className="mt-4 max-w-[70ch] whitespace-pre-wrap text-base">{catatan || '-'}</p>
      </div>
    );
  const texts = [
    ['Kondisi / Permasalahan:', note.kondisi],
    ['Hasil yang Ingin Dicapai:', note.hasil],
    ['Tindak Lanjut:', note.tindakLanjut],
  ];
  return (
    <div className="text-left text-ink">
      <Facts
        layout="grid"
        className="lg:grid-cols-2!"
        facts={[
          ['Tanggal:', spokenTime(tanggal)],
          ['Tempat:', note.tempat],
          ['Komponen:', note.komponenProgram],
          ['Bidang:', note.bidangLayanan],
          ['Bentuk Layanan:', note.bentukLayanan],
        ]}
      />
      {texts.map(([label, value]) => (
        <section key={label} className="mt-4">
          <h3 className="text-muted text-sm">{label}</h3>
          <p className="max-w-[70ch] whitespace-pre-wrap text-base">{value || '-'}</p>
        </section>
      ))}
    </div>
  );
}

/** Who signs: the staff member behind the counsellor's login, else the account. */
async function signerOf(id_sekolah: string, username: string | null): Promise<Signer> {
  // A record can lack its counsellor: then the role stands in for the name and the number stays
  // empty.
  if (!username) return { nama: 'Guru BK Konselor', nip: '' };
  const logins = supabase.rpc('login_pegawai', { p_id_sekolah: id_sekolah }, READING);
  // A corrected staff number may be a colleague's by now, and few logins are one.
  const [login] = rowsOf(await logins.eq('username', username).select('id'));
  // Where the login is linked to a staff member, that id finds the row; otherwise the login itself
  // is taken as the staff number. Either way the search stays within the school.
  const own = login ? { id: login.id } : { nip_nik: username };
  const staff = supabase
    .from('pegawai')
    .select('nama,nip_nik')
    .match({ id_sekolah, ...own });
  const [member] = rowsOf(await staff.limit(1));
  // A blank name falls back to the login: spaces trim to an empty string, which `||` passes over
  // where `??` would keep it.
  if (member) return { nama: member.nama?.trim() || username, nip: member.nip_nik ?? '' };
  // Reached when no staff row matched. An account supplies a name but no staff number, so that
  // stays empty.
  const accounts = supabase.from('akun').select('nama').match({ id_sekolah, username });
  const [account] = rowsOf(await accounts.limit(1));
  return { nama: account?.nama || username, nip: '' };
}

/** Its record is read for it; `restsOn` is what the list adds. */
export const printRekamMedis = (kasus: CounsellingCase, student: string, restsOn: RestsOn): Promise<void> =>
  hybridPrintLater({
    loading: 'Mengambil data untuk dicetak...',
    build: async () => {
      const record = await latestRecord(kasus);
      if (!record) return null;
      // The record had to be read before this, because its `guru_bk_id` decides who signs.
      // Letterhead and signer don't depend on each other and load side by side; if either fails,
      // the whole build rejects and no report is made.
      const [kop, signer] = await Promise.all([
        fetchMasterKopConfig(kasus.id_sekolah),
        signerOf(kasus.id_sekolah, record.guru_bk_id),
      ]);
      return caseReportHtml({ kop, student, urgency: kasus.tingkat_urgensi, record, signer });
    },
    onNothing: () =>
      void dialogService.fire('Info', 'Belum ada rekam medis / kronologis untuk dicetak.', 'info'),
    title: `Rekam_Medis_BK_${student}`,
    footer: true,
    restsOn,
    failure: { title: 'Gagal', text: 'Tidak dapat mencetak rekam medis. ' },
  });

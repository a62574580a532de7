/*
 * Lets the duty officer choose a format for the day's or month's report, then builds it and hands
 * it to printing or to WhatsApp. The two exported dialogs receive a function that returns the
 * newest state of the desk, and the daily reports call it at the moment they build their text, so
 * what goes out isn't older than the tap. The monthly report takes one snapshot for the user and
 * letterhead and reads its journal entries and permits from the database. Option cards close their
 * dialog before the chosen job starts. The choice of a greeting is kept in the browser between
 * visits.
 */
import { CalendarRange, FileText, List } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { hybridPrintHtml, hybridPrintLater } from '@/core/documents/hybridPrint';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { localDate, parseDay } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Checkbox } from '@/ui/Checkbox';
import { MonthField } from '@/ui/MonthField';
import type { PiketDayState } from '../../shared/useDutyDay';
import { OptionCard } from '../OptionCard';
import { inDeskOrder } from '../permitList';
import { type Permit, readMonth } from '../queries';
import type { ReportFormat } from './dailyRows';
import { monthlyFigures } from './monthlyFigures';
import { dailyPaper, longDay, monthlyPaper, monthName, type Stationery } from './papers';
import { type DayReport, whatsappReport } from './whatsappReport';

/** All that a report of today is made from: at hand before the tap, after which browsers soon block new windows. */
export interface ReportSource {
  user: SessionUser;
  /**
   * Supplies the lessons and staff rows of the day, and its slots decide whether there is a
   * timetable at all.
   */
  day: PiketDayState;
  permits: readonly Permit[];
  people: DayReport['people'];
  kop: Stationery['kop'];
  branding: Stationery['branding'];
}

/** The desk stays live behind the choice of a format. */
type Newest = () => ReportSource;

const stationeryOf = ({ user, kop, branding }: ReportSource): Stationery => ({
  kop,
  signer: { nama: user.nama },
  branding,
});

/**
 * A day without a timetable still has a report if there are permits, so both must be empty.
 */
const isNothing = ({ day, permits }: ReportSource) => day.slots.length === 0 && permits.length === 0;

async function cetakLaporanHarian(newest: Newest, format: ReportFormat): Promise<void> {
  if (isNothing(newest()))
    return void dialogService.fire('Kosong', 'Tidak ada data untuk dicetak hari ini.', 'info');
  // Taken once, so that the title and each build of the paper carry the same day even if midnight
  // passes in between.
  const now = new Date();
  // Reads the desk anew on each call. It is used for the first print and also handed over as
  // `restsOn`, so it must stay free of side effects.
  const paper = () => {
    const source = newest();
    return dailyPaper(source.day.lessons, inDeskOrder(source.permits), format, stationeryOf(source), now);
  };
  const name = format === 'ringkas' ? 'Ringkas' : 'Lengkap';
  // Spaces in the long date become underscores, as the title serves as a document name.
  const title = `Laporan_Piket_${name}_${longDay(now).replace(/\s+/g, '_')}`;
  await hybridPrintHtml(paper(), title, false, false, { footer: false, restsOn: paper });
}

/**
 * Expects the month as year and month, such as 2027-02, because '-01' is appended to get its first
 * day.
 */
async function cetakLaporanBulanan(source: ReportSource, month: string): Promise<void> {
  const [name, year] = monthName(month);
  const first = parseDay(`${month}-01`);
  // Day 0 of the following month is the last day of this one: for 2027-02 it is new Date(2027, 2,
  // 0), 28 February. In December the month index 12 rolls over to January of the next year, and
  // day 0 steps back to 31 December.
  const last = localDate(new Date(first.getFullYear(), first.getMonth() + 1, 0));
  await hybridPrintLater({
    loading: `Sedang mengumpulkan data piket ${name} ${year}...`,
    // The reading happens inside the build, while the loading text is up. Null stands for a month
    // with neither journal entries nor permits, for which `onNothing` has the message. A failed
    // read isn't caught here and rejects the build.
    build: async () => {
      const { entries, permits } = await readMonth(source.user.id_sekolah, `${month}-01`, last);
      if (entries.length === 0 && permits.length === 0) return null;
      return monthlyPaper(monthlyFigures(entries, permits), month, stationeryOf(source));
    },
    onNothing: () => {
      const text = `Tidak ditemukan catatan jurnal piket maupun perizinan pada bulan ${name} ${year}.`;
      void dialogService.fire('Data Nihil', text, 'info');
    },
    title: `Laporan_Piket_Bulanan_${name}_${year}`,
    failure: { title: 'Gagal', text: 'Gagal menyusun laporan bulanan. ' },
  });
}

/**
 * Keeps its own copy of the month because the caller holds it in a plain variable, and changing
 * that doesn't render anything. The `month` prop sets the starting value and is not followed
 * afterwards.
 */
function MonthChoice({ month, onChange }: { month: string; onChange: (month: string) => void }) {
  const [value, setValue] = useState(month);
  return (
    <div className="text-left">
      <MonthField
        label="Pilih Bulan & Tahun Rekapitulasi:"
        value={value}
        onChange={next => {
          // The first call updates the field on screen, the second tells the dialog's owner;
          // without the second the report would be made for the starting month.
          setValue(next);
          onChange(next);
        }}
      />
      <p className="mt-3">
        Laporan bulanan akan merangkum seluruh catatan jurnal piket, akumulasi guru terlambat & menit, jam
        kelas kosong/inval, serta rekap perizinan siswa selama satu bulan penuh.
      </p>
    </div>
  );
}

async function pilihPeriodeBulan(source: ReportSource): Promise<void> {
  // The first seven characters of the local date, so 2027-01-04 gives 2027-01. The picker below
  // overwrites this variable while the dialog is open.
  let month = localDate().slice(0, 7);
  const { isConfirmed } = await dialogService.fire({
    title: 'Pilih Periode Bulan',
    html: (
      <MonthChoice
        month={month}
        onChange={next => {
          month = next;
        }}
      />
    ),
    // A cleared field leaves `month` empty, and no valid first day could be formed from that, so
    // the answer is false and a message asks for a month.
    preConfirm: () => {
      if (!month) dialogService.showValidationMessage('Silakan tentukan bulan terlebih dahulu');
      return Boolean(month);
    },
    confirmButtonText: 'Cetak Laporan Bulanan',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // By now `month` holds the last choice made in the dialog. Cancelling ends here without a
  // report.
  if (isConfirmed) await cetakLaporanBulanan(source, month);
}

/**
 * Turns a job into a click handler. Closing has to come first: a job may open a dialog of its own
 * straight away, such as the notice of an empty day, and a later close would hit that one. The job
 * starts within the tap and isn't waited for.
 */
const choose = (run: () => Promise<void>) => () => {
  dialogService.close();
  void run();
};

/**
 * The daily formats get the function itself and read the desk when they build; the monthly one
 * gets the state as it is at the tap.
 */
export function pilihFormatPdf(newest: Newest): void {
  void dialogService.fire({
    title: 'Pilih Format Cetak PDF',
    html: (
      <>
        <p>Pilih format dokumen laporan piket yang ingin dicetak ke PDF:</p>
        <OptionCard
          icon={FileText}
          title="Mode Ringkas (1 Lembar)"
          badge="Sangat Dianjurkan"
          text="Statistik KBM, kelas inval/tugas, dan rekap izin siswa. Hemat kertas, cepat di-generate, dan pas 1 lembar A4 (~150 KB)."
          onClick={choose(() => cetakLaporanHarian(newest, 'ringkas'))}
        />
        <OptionCard
          icon={List}
          title="Mode Lengkap (Harian)"
          badge="Semua Jadwal"
          text="Mencantumkan seluruh jadwal KBM dari jam ke-1 s/d jam terakhir untuk semua kelas secara menyeluruh."
          onClick={choose(() => cetakLaporanHarian(newest, 'lengkap'))}
        />
        <OptionCard
          icon={CalendarRange}
          title="Rekapitulasi Bulanan (1 Bulan)"
          badge="Arsip Manajerial"
          text="Total KBM, total kelas kosong, akumulasi guru terlambat & menit, serta rekap per guru & per kelas selama satu bulan penuh."
          onClick={choose(() => pilihPeriodeBulan(newest()))}
        />
      </>
    ),
    showConfirmButton: false,
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
}

async function kirimLaporanWhatsApp(newest: Newest, format: ReportFormat, withGreeting: boolean) {
  if (isNothing(newest()))
    return void dialogService.fire('Kosong', 'Tidak ada data untuk dikirim hari ini.', 'info');
  // Fixed outside `text`, so repeated builds of the message agree on the date.
  const now = new Date();
  const text = () => {
    const { user, day, permits, people, kop, branding } = newest();
    // The last resort 'Sekolah' is more than a filler: the short report compares against this very
    // word and then leaves out the line with the school's name. Change both together.
    return whatsappReport(format, {
      lessons: day.lessons,
      permits: inDeskOrder(permits),
      staff: day.staff,
      people,
      school: kop.namaSekolah || branding.appName || 'Sekolah',
      officer: user.nama,
      appName: branding.appName,
      withGreeting,
      now,
    });
  };
  // For phones whose share link drops long texts.
  navigator.clipboard?.writeText(text()).catch(() => undefined);
  // The copy to the clipboard isn't awaited, so a slow or refused copy doesn't hold up the
  // sharing. The builder goes along with the finished text and gives a newer one when called.
  await sendWhatsApp(text(), null, text);
}

const GREETING = 'tavinelo_piket_wa_salam';

function readGreeting(): boolean {
  try {
    // Anything but the stored word 'false' means yes, so the greeting is ticked on first use, when
    // nothing is stored.
    return localStorage.getItem(GREETING) !== 'false';
  } catch {
    // Reading throws where the browser denies storage; the default then is the same as on first
    // use.
    return true;
  }
}

function keepGreeting(isOn: boolean): void {
  try {
    // Stores the words 'true' or 'false', which `readGreeting` relies on.
    localStorage.setItem(GREETING, String(isOn));
  } catch {
    // It only has to be ticked again.
  }
}

function WhatsAppFormats({ newest }: { newest: Newest }) {
  // The function is passed uncalled, so storage is read for the first render and not again on each
  // tick.
  const [withGreeting, setGreeting] = useState(readGreeting);
  // Made anew on each render, so the handler carries the tick as it stands when the card is
  // tapped.
  const send = (format: ReportFormat) => choose(() => kirimLaporanWhatsApp(newest, format, withGreeting));
  return (
    <>
      <p>Pilih opsi salam dan format laporan piket untuk dibagikan ke WhatsApp:</p>
      <Checkbox
        className="mt-3 rounded-card border border-line px-3.5 text-left text-ink"
        label="Sertakan Salam Pembuka & Penutup"
        hint="Assalamu'alaikum Wr. Wb. & Wassalamu'alaikum Wr. Wb."
        checked={withGreeting}
        onChange={isOn => {
          setGreeting(isOn);
          // Saved at the tick rather than on sending, so the choice lasts even if the dialog is
          // cancelled.
          keepGreeting(isOn);
        }}
      />
      <OptionCard
        icon={FileText}
        title="Mode Ringkas (Daftar Guru)"
        badge="Standar WA"
        text="Format resmi WhatsApp: Daftar guru berhalangan hadir (Sakit/Izin/TK) beserta total JP untuk disiarkan ke grup guru."
        onClick={send('ringkas')}
      />
      <OptionCard
        icon={List}
        title="Mode Lengkap"
        badge="Semua KBM"
        text="Menampilkan seluruh rincian jadwal KBM semua kelas dari jam awal sampai jam terakhir."
        onClick={send('lengkap')}
      />
    </>
  );
}

export function pilihFormatWhatsApp(newest: Newest): void {
  // The content is a component of its own because the tick box needs state that lives as long as
  // the dialog.
  void dialogService.fire({
    title: 'Pilih Format WhatsApp',
    html: <WhatsAppFormats newest={newest} />,
    showConfirmButton: false,
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
}

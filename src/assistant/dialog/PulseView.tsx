/*
 * Draws the first tab of the briefing: headline, figures, blocks that depend on the role, and the
 * start of the to-do list. The digest's tipe picks the blocks, and a role can get several:
 * wali_kelas has attendance and journals, kepala_sekolah has journals and conduct notes. The
 * blocks read their part of metrik and keep no state; what the user does goes up through onCard,
 * onActions, onGo and the marks. Where a list is empty, a block either vanishes or says why, so
 * that missing records don't pass for good news.
 */
import {
  BookOpenCheck,
  BriefcaseBusiness,
  CalendarDays,
  CalendarOff,
  Check,
  Clock,
  ShieldAlert,
  Users,
} from 'lucide-react';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Figures } from '@/ui/Figures';
import type { BriefingScorecard } from '../briefing/briefing';
import { mergeConsecutiveJadwal } from '../briefing/lessonBlocks';
import { isJournalled } from '../briefing/measures';
import type { RoleLens } from '../shared/neloRoleAccess';
import { sortNamaHari, toTitleCase } from '../shared/neloText';
import { ActionPreview } from './ActionPreview';
import { Block } from './Block';
import type { NeloDigest } from './digest';
import type { Marks } from './marks';
import { figureTone } from './tones';

interface PulseViewProps {
  digest: NeloDigest;
  lens: RoleLens;
  marks: Marks;
  /**
   * Receives the card as the digest has it, from which the caller builds the detail behind the
   * figure.
   */
  onCard: (card: BriefingScorecard) => void;
  onActions: () => void;
  onGo: (path: string) => void;
}

/** The day at a glance: one sentence, four figures, then what belongs to the lens. */
export function PulseView({ digest, lens, marks, onCard, onActions, onGo }: PulseViewProps) {
  // The blocks go by tipe, while lens serves for wording and for the preview, so the two have to
  // belong to the same role.
  const { tipe, headline, scorecardCards } = digest;
  return (
    <div className="space-y-5">
      <div>
        <p className="text-muted text-sm">Inti Analisis {lens.shortLabel}</p>
        <p className="mt-0.5 text-balance font-semibold text-xl leading-snug">{headline}</p>
      </div>
      <Figures
        label="Angka hari ini"
        // Amounts need more room than counts.
        className={tipe === 'admin_keuangan' ? 'sm:grid-cols-2!' : undefined}
        figures={scorecardCards.map(card => ({
          key: card.label,
          label: card.label,
          value: card.value,
          note: card.sub || undefined,
          tone: figureTone(card.color),
          // Closes over the original card, not the mapped figure, which has lost the names and the
          // colour that the card came with.
          onClick: () => onCard(card),
        }))}
      />
      {tipe === 'wali_kelas' && <ClassAttendance digest={digest} />}
      {tipe === 'pegawai' && <EmployeePlaces onGo={onGo} />}
      {tipe === 'staf_tu' && <OfficePlaces onGo={onGo} />}
      {tipe === 'guru_mapel' && <TeachingDay digest={digest} />}
      {['waka_kurikulum', 'kepala_sekolah', 'guru_mapel', 'wali_kelas'].includes(tipe) && (
        <Journals digest={digest} />
      )}
      {['waka_kesiswaan', 'guru_bk', 'kepala_sekolah'].includes(tipe) && <ConductNotes digest={digest} />}
      <ActionPreview items={digest.action_items} lens={lens} marks={marks} onAll={onActions} />
    </div>
  );
}

/**
 * Derived from PulseViewProps, so the blocks follow if the type of the digest changes there.
 */
type DigestProps = Pick<PulseViewProps, 'digest'>;

/**
 * Looked up by the status of each note. A new status needs a key here, or its badge has no tone to
 * show.
 */
const NOTE_TONES = { Sakit: 'care', Izin: 'info', Alpha: 'trouble', Terlambat: 'attention' } as const;

/**
 * An empty list of notes can mean that all were present or that nobody has entered anything. So
 * ada_presensi is asked first: when false, the block says that attendance is still missing. When
 * true, the praise goes through ifRecorded together with presensi and isn't shown outright.
 */
function ClassAttendance({ digest: { metrik, target_kelas } }: DigestProps) {
  const { catatan_absen, ada_presensi, presensi } = metrik.siswa_summary;
  return (
    <Block icon={Users} title={`Status Kehadiran Siswa Kelas ${target_kelas ?? ''}`}>
      {catatan_absen.length > 0 ? (
        <ul className="flex flex-wrap gap-2">
          {catatan_absen.map(({ nis, nama, status }) => (
            <li
              key={nis ?? nama}
              className="flex items-center gap-2 rounded-full border border-line py-1 pr-1 pl-3 text-sm"
            >
              {toTitleCase(nama)}
              <Badge tone={NOTE_TONES[status]}>{status}</Badge>
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-muted text-sm">
          {ada_presensi
            ? ifRecorded(presensi, 'Luar biasa! Seluruh siswa di kelas ini hadir hari ini.')
            : 'Presensi siswa belum diinput hari ini.'}
        </p>
      )}
    </Block>
  );
}

type GoProps = Pick<PulseViewProps, 'onGo'>;

/**
 * Pairs of label and path in the order of the buttons. The const assertion keeps them as pairs; as
 * plain string arrays they wouldn't fit the places of PlacesProps.
 */
const EMPLOYEE_PLACES = [
  ['Presensi Mandiri', '/absensi'],
  ['Kalender Sekolah', '/kalender'],
] as const;

/**
 * Needs nothing from the digest: its text and places are fixed, and just the way out is passed on.
 */
const EmployeePlaces = ({ onGo }: GoProps) => (
  <Places
    title="Layanan Operasional Pegawai Sekolah"
    duty="Tusi: Pegawai & Tenaga Kependidikan Mandiri"
    text="Anda bertugas mendukung kelancaran operasional satuan pendidikan (bebas beban mengajar tatap muka). Pastikan telah melakukan presensi kerja masuk mandiri dan memantau agenda kegiatan sekolah."
    places={EMPLOYEE_PLACES}
    onGo={onGo}
  />
);

/**
 * The path doubles as the React key in Places, so a path may stand in this list once, though it
 * may recur in another list, as /kalender does.
 */
const OFFICE_PLACES = [
  ['Buku Induk Siswa', '/tu'],
  ['Pusat Persuratan', '/surat'],
  ['Arsip Mutasi', '/mutasi'],
  ['Kalender Akademik', '/kalender'],
] as const;

const OfficePlaces = ({ onGo }: GoProps) => (
  <Places
    title="Layanan Administrasi & Tata Usaha Resmi"
    duty="Tusi: Tenaga Administrasi Sekolah / Tata Usaha"
    text="Sebagai Staf Tata Usaha resmi, Anda berfokus pada kelancaran operasional administrasi sekolah: pengelolaan Buku Induk Siswa, penerbitan dan pengarsipan surat dinas, mutasi kesiswaan, serta presensi kerja mandiri harian."
    places={OFFICE_PLACES}
    onGo={onGo}
  />
);

/**
 * Extends GoProps, so a press reaches the same onGo that the whole view was given.
 */
interface PlacesProps extends GoProps {
  title: string;
  duty: string;
  text: string;
  places: readonly (readonly [label: string, path: string])[];
}

/**
 * The shared frame of the two roles without lessons, which is why the badge "Bebas KBM" is fixed
 * here and not a prop. A role that teaches shouldn't be shown through it.
 */
function Places({ title, duty, text, places, onGo }: PlacesProps) {
  return (
    <Block icon={BriefcaseBusiness} title={title} side={<Badge>Bebas KBM</Badge>}>
      <p className="font-medium text-sm">{duty}</p>
      <p className="mt-1 max-w-prose text-muted text-sm">{text}</p>
      <div className="mt-3 flex flex-wrap gap-2">
        {places.map(([label, path]) => (
          <Button key={path} size="sm" onClick={() => onGo(path)}>
            {label}
          </Button>
        ))}
      </div>
    </Block>
  );
}

/**
 * Has three outcomes, tested in this order: a free day gets its own block with the weekly teaching
 * days, a working day without lessons gets nothing, and otherwise the lessons are listed. The free
 * day must come first, since its schedule may be empty as well and the explanation would be lost.
 */
function TeachingDay({ digest: { metrik } }: DigestProps) {
  // The rest object kbm keeps what the lesson list needs: today's schedule and the journals that
  // it is compared with.
  const { is_libur_mengajar, tipe_kehadiran, hari_mengajar_aktif, total_jam_mingguan, ...kbm } =
    metrik.kbm_summary;
  // Changes the line about the attendance model and nothing else; is_libur_mengajar alone decides
  // whether the day counts as free.
  const isDynamic = tipe_kehadiran === 'dinamis';
  if (is_libur_mengajar) {
    return (
      <Block icon={CalendarOff} title="Hari Bebas Mengajar / Libur KBM">
        <p className="font-medium text-sm">
          Model Absensi: {isDynamic ? 'Sesuai Jam Mengajar (Dinamis)' : 'Libur Kalender'}
        </p>
        <p className="mt-1 max-w-prose text-muted text-sm">
          Anda tidak memiliki jam tatap muka terjadwal hari ini. Sesuai sistem kehadiran dinamis sekolah, Anda
          bebas dari kewajiban presensi mandiri dan bebas dari tagihan pengisian jurnal KBM.
        </p>
        {hari_mengajar_aktif.length > 0 && (
          <p className="mt-3 flex flex-wrap items-center gap-1.5 text-sm">
            Jadwal Mengajar Anda:
            {sortNamaHari(hari_mengajar_aktif).map(hari => (
              <Badge key={hari}>{hari}</Badge>
            ))}
            {total_jam_mingguan > 0 && <span className="text-muted">({total_jam_mingguan} Jam/Minggu)</span>}
          </p>
        )}
      </Block>
    );
  }
  // The badge counts the single periods, the list shows merged blocks. Four periods that merge
  // into two blocks give "4 Jam Tatap Muka" above two rows.
  if (kbm.jadwal_hari_ini.length === 0) return null;
  return (
    <Block
      icon={CalendarDays}
      title="Jadwal Tatap Muka Hari Ini"
      side={<Badge>{kbm.jadwal_hari_ini.length} Jam Tatap Muka</Badge>}
    >
      <ul className="divide-y divide-line">
        {mergeConsecutiveJadwal(kbm.jadwal_hari_ini).map(block => {
          // Asked once per merged block, so a row has one state for all its periods. The answer
          // sets tone, icon and wording together.
          const isDone = isJournalled(block, kbm.daftar_kbm);
          return (
            <li key={block.jam_ke_start} className="flex min-h-12 items-center gap-3 py-2 text-sm">
              <span className="w-18 shrink-0 text-muted tabular-nums">{block.jam_label}</span>
              <span className="min-w-0 flex-1">
                <span className="font-medium">{block.mapel}</span> {block.kelas}
                {(block.jam_mulai || block.jam_selesai) && (
                  <span className="text-muted max-sm:hidden">
                    {' '}
                    ({block.jam_mulai} - {block.jam_selesai})
                  </span>
                )}
              </span>
              <Badge tone={isDone ? 'good' : 'attention'} icon={isDone ? Check : Clock}>
                {isDone ? 'Jurnal Terisi' : 'Menunggu Jurnal'}
              </Badge>
            </li>
          );
        })}
      </ul>
    </Block>
  );
}

/**
 * A limit on rows, not on the count: with eight journals six are listed, and the badge still says
 * "8 Sesi".
 */
const MOST_JOURNALS = 6;

/**
 * Lists written journals, so each row can carry "Tuntas" without a check. With none the block is
 * left out; for guru_mapel the open lessons appear in TeachingDay instead.
 */
function Journals({ digest: { metrik } }: DigestProps) {
  const { daftar_kbm } = metrik.kbm_summary;
  if (daftar_kbm.length === 0) return null;
  return (
    <Block
      icon={BookOpenCheck}
      title="KBM & Jurnal Mengajar Terlaksana"
      side={<Badge>{daftar_kbm.length} Sesi</Badge>}
    >
      <ul className="divide-y divide-line">
        {daftar_kbm.slice(0, MOST_JOURNALS).map((entry, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a class may have a subject twice, and the list stays as it is
          <li key={index} className="flex items-start gap-3 py-2 text-sm">
            <span className="min-w-0 flex-1">
              <span className="font-medium">{entry.mata_pelajaran}</span> {entry.kelas} • {entry.nama_guru}
              {entry.materi_kegiatan && (
                <span className="line-clamp-2 text-muted">"{entry.materi_kegiatan}"</span>
              )}
            </span>
            <Badge tone="good" icon={Check}>
              Tuntas
            </Badge>
          </li>
        ))}
      </ul>
    </Block>
  );
}

/**
 * Unlike the journals, this block stays when its list is empty, as no incidents is news too. That
 * sentence goes through ifRecorded with the students' presensi, tying it to what was recorded that
 * day. In a row, an empty deskripsi gives way to kategori, so the colon is not left without a text
 * while a category is there.
 */
function ConductNotes({ digest: { metrik } }: DigestProps) {
  const { daftar_kasus } = metrik.tatib_summary;
  return (
    <Block icon={ShieldAlert} title="Catatan Kedisiplinan & Ketertiban">
      {daftar_kasus.length > 0 ? (
        <ul className="space-y-1 text-sm">
          {daftar_kasus.map(({ nama, kelas, deskripsi, kategori }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a student may have several, and the list stays as it is
            <li key={index}>
              <b className="font-semibold">{toTitleCase(nama)}</b> ({kelas}): {deskripsi || kategori}
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-muted text-sm">
          {ifRecorded(
            metrik.siswa_summary.presensi,
            'Lingkungan kondusif. Nihil catatan pelanggaran tatib hari ini.',
          )}
        </p>
      )}
    </Block>
  );
}

import { ifRecorded } from '@/core/lib/coverage';

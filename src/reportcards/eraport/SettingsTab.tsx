/*
 * Offers the school-wide report settings as a grid of cards, each opening one dialog through the
 * parent. Users who may not manage them get an explanation and a way back instead. Nothing is
 * edited here: the cards only show current values from settings, and the dialogs do the saving.
 */
import { BookOpenCheck, FileSliders, Lock, type LucideIcon, Scale, Signature, Stamp } from 'lucide-react';
import type { ReactNode } from 'react';
import { describeBobot } from '@/grades/shared/bobotUtils';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { PageHeader } from '@/ui/PageHeader';
import type { ReportSettings } from '../reportSettings';
import type { OpenDialog } from './EraportDialogs';
import type { Eraport } from './useEraport';

/**
 * The settings come in beside eraport, so the chips show the same values that the dialogs start
 * from. onLeave is used only by the restricted view.
 */
interface SettingsTabProps {
  eraport: Eraport;
  settings: ReportSettings;
  onOpen: (dialog: OpenDialog) => void;
  onLeave: () => void;
}

export function SettingsTab({ eraport, settings, onOpen, onLeave }: SettingsTabProps) {
  // The weights are described per curriculum, so the chips on the weights card follow the
  // curriculum chosen in the page's filters.
  const { kurikulum } = eraport.scope;
  // The check comes before the cards are built, so a user without the right sees no card at all.
  // It covers this tab only; the TP dialog can also be opened from the student list.
  if (!eraport.canManage)
    return (
      <Card>
        <EmptyState
          icon={Lock}
          title="Akses Pengaturan Dibatasi"
          text={
            <>
              Pengaturan Master (Identitas Kop Surat & Bobot Nilai Rapor) hanya dapat diakses dan diubah oleh
              role <b>Admin</b> atau <b>Kepala Sekolah</b> demi menjaga keseragaman kebijakan institusi
              sekolah.
            </>
          }
          action={<Button onClick={onLeave}>Kembali ke Dashboard Overview</Button>}
        />
      </Card>
    );

  // Built on each render because some chips depend on the current settings. The opens value is
  // handed to onOpen as it stands, so a card can only lead to a dialog that needs no further data,
  // such as a student. For tpMode, 'tingkat' is named and any other value is shown as per phase.
  const cards: { title: string; icon: LucideIcon; text: string; chips?: ReactNode; opens: OpenDialog }[] = [
    {
      title: 'Identitas & Kop Surat',
      icon: Stamp,
      text: 'Sesuaikan nama sekolah, lambang pemerintah daerah, logo sekolah, serta identitas resmi Kepala Sekolah untuk tanda tangan PDF.',
      opens: { name: 'kop' },
    },
    {
      title: 'Bobot Nilai Akademik',
      icon: Scale,
      chips: (
        <>
          <Badge>PTS: {describeBobot(settings.bobot, kurikulum, 'PTS')}</Badge>
          <Badge>Semester: {describeBobot(settings.bobot, kurikulum, 'SEMESTER')}</Badge>
        </>
      ),
      text: 'Atur persentase bobot secara terpisah untuk Rapor PTS/STS dan Ujian Semester (PAS/PAT/SAS).',
      opens: { name: 'bobot' },
    },
    {
      title: 'Bank CP / TP Kurmer',
      icon: BookOpenCheck,
      chips: (
        <Badge>Mode Aktif: {settings.tpMode === 'tingkat' ? 'Per Tingkat Kelas' : 'Per Fase (A–F)'}</Badge>
      ),
      text: 'Lihat & sesuaikan Tujuan Pembelajaran (TP) otomatis per Fase A–F atau per Tingkat Kelas, Mapel, dan Semester.',
      opens: { name: 'tp' },
    },
    {
      title: 'TTD Digital & Stempel',
      icon: Signature,
      text: 'Kelola tanda tangan digital Kepala Sekolah, Stempel Sekolah, dan seluruh Wali Kelas (khusus Admin, Kepsek & TU).',
      opens: { name: 'ttd' },
    },
    {
      title: 'Format Rapor PTS & PAS',
      icon: FileSliders,
      text: 'Pilih tampilan Standar atau Ringkas (Predikat) untuk Rapor PTS & PAS/Semester, sumber nilai PTS, serta urutan mapel.',
      opens: { name: 'format' },
    },
  ];
  // The title serves as the React key, so two cards must not share one. Each card is a real
  // button, which makes the whole area clickable and reachable by keyboard; its content is
  // therefore made of spans, as block elements are not allowed inside a button.
  return (
    <>
      <PageHeader
        title="Pengaturan Master"
        note="Atur konfigurasi global untuk seluruh cetakan rapor dan perhitungan nilai di sini. Perubahan akan berdampak pada seluruh kelas."
      />
      <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3 lg:gap-5">
        {cards.map(({ title, icon: IconPart, text, chips, opens }) => (
          <button
            key={title}
            type="button"
            onClick={() => onOpen(opens)}
            className="flex items-start gap-3.5 rounded-card border border-line bg-card p-4 text-left transition-colors hover:border-edge lg:p-5"
          >
            <span className="grid size-10 shrink-0 place-items-center rounded-xl bg-accent-soft text-accent">
              <IconPart className="size-5.5" strokeWidth={1.75} />
            </span>
            <span className="min-w-0">
              <span className="block font-semibold">{title}</span>
              {chips && <span className="my-1.5 flex flex-wrap gap-1">{chips}</span>}
              <span className="block text-muted text-sm">{text}</span>
            </span>
          </button>
        ))}
      </div>
    </>
  );
}

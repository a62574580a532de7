/*
 * Gives the finance portal one search box for two kinds of target. Typed text is matched at once
 * against the tabs already in memory, while students are looked up in the backend after a delay.
 * Both searches return sections of hits whose `onChoose` hands the choice to the host, which does
 * the actual opening. Until something is typed, the tabs can be offered as buttons.
 */
import { UserRound } from 'lucide-react';
import { findStudents, type StudentHit } from '@/core/backend/personSearch';
import { Finder, type FinderSection } from '@/ui/Finder';
import type { FinanceTab } from './tabs';

interface CommandPaletteKeuanganProps {
  isOpen: boolean;
  onClose: () => void;
  idSekolah: string;
  /** The user's tabs, in the order of the menu. */
  tabs: readonly FinanceTab[];
  onSelect: (tab: string) => void;
  onSelectSiswa: (siswa: StudentHit) => void;
}

/** Jumps to a tab, or to a student's payment. */
export function CommandPaletteKeuangan({
  isOpen,
  onClose,
  idSekolah,
  tabs,
  onSelect,
  onSelectSiswa,
}: CommandPaletteKeuanganProps) {
  function modules(text: string): FinderSection[] {
    // Only the typed text and the label are lowercased; ids are compared as they stand. "KAS"
    // becomes "kas" and so finds the id `kasir` whatever its label says.
    const term = text.toLowerCase();
    const hits = tabs
      .filter(({ id, label }) => label.toLowerCase().includes(term) || id.includes(term))
      .map(({ id, label, icon, color }) => ({
        key: id,
        title: label,
        icon,
        iconClass: color,
        onChoose: () => onSelect(id),
      }));
    return [{ label: 'Modul Keuangan', hits }];
  }

  async function students(text: string, signal: AbortSignal): Promise<FinderSection[]> {
    // The signal is passed on so that a search overtaken by newer text can be cancelled. At most
    // five students are asked for, leavers included.
    const found = await findStudents(idSekolah, text, { signal, limit: 5, withLeavers: true });
    const hits = found.map(student => ({
      key: student.nis,
      title: student.nama,
      note: `NIS: ${student.nis} • Kelas: ${student.kelas || '-'}`,
      icon: UserRound,
      onChoose: () => onSelectSiswa(student),
    }));
    return [{ label: 'Profil Keuangan Siswa', hits }];
  }

  return (
    <Finder
      open={isOpen}
      onClose={onClose}
      placeholder="Cari modul keuangan..."
      near={modules}
      find={students}
      failure="Data siswa belum bisa dicari."
      nothing={text => `Tidak ada menu atau siswa yang cocok dengan "${text}".`}
      delay={400}
      intro={
        <nav aria-label="Modul Keuangan" className="flex flex-wrap justify-center gap-2">
          {tabs.map(({ id, label, icon: TabIcon, color }) => (
            <button
              key={id}
              type="button"
              onClick={() => {
                // These buttons are not hits of the finder, so they close the palette themselves.
                onClose();
                onSelect(id);
              }}
              className="flex min-h-control items-center gap-2 rounded-control border border-line px-3 font-medium text-ink hover:bg-sunken"
            >
              <TabIcon className={`size-4.5 ${color}`} />
              {label}
            </button>
          ))}
        </nav>
      }
    />
  );
}

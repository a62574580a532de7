/*
 * Feeds the Finder dialog from two sources: the office menu, which is searched in memory, and the
 * student records, which are asked from the backend. Both turn their results into the same section
 * shape, whose onChoose performs the navigation. Finder receives them as near and find, together
 * with the delay and the text for a failed search.
 */
import { GraduationCap } from 'lucide-react';
import { useNavigate } from 'react-router';
import { findStudents } from '@/core/backend/personSearch';
import { useSession } from '@/core/session/useSession';
import { Badge } from '@/ui/Badge';
import { Finder, type FinderSection } from '@/ui/Finder';
import { officeMenu } from './officeMenu';
import { useSchoolName } from './queries';

const PAUSE_MS = 400;
/**
 * Applies to each section by itself, so up to five menu entries and five students can be listed.
 */
const MOST_HITS = 5;

const keyCap = 'rounded border border-line bg-sunken px-1.5 py-0.5 font-sans text-muted text-xs';

/** Jumps to a menu entry or to a student's record after a few letters. */
export function CommandPalette({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const navigate = useNavigate();
  const record = useSession();
  const idSekolah = record?.id_sekolah ?? '';
  const schoolName = useSchoolName(idSekolah);

  /** The menu entries whose label holds the typed text, in menu order. */
  function pages(text: string): FinderSection[] {
    // Without a session there is no menu to build, since officeMenu needs the record.
    if (!record) return [];
    // Groups are flattened before the cut, so the limit counts across the whole menu and earlier
    // groups come first.
    const hits = officeMenu(record, schoolName)
      .flatMap(group => group.items)
      .filter(({ label }) => label.toLowerCase().includes(text.toLowerCase()))
      .slice(0, MOST_HITS)
      .map(item => ({
        key: item.id,
        title: item.label,
        note: item.path,
        icon: item.icon,
        iconClass: item.color,
        onChoose: () => navigate(item.path),
      }));
    return [{ label: 'Fitur & Navigasi', hits }];
  }

  async function students(text: string, signal: AbortSignal): Promise<FinderSection[]> {
    // The signal is passed on so that a search can be cancelled. A rejection is not caught here
    // and goes to the caller.
    const found = await findStudents(idSekolah, text, { signal, limit: MOST_HITS, withLeavers: true });
    const hits = found.map(({ nis, nama, kelas }) => ({
      key: nis,
      title: nama,
      badge: <Badge>{kelas || '?'}</Badge>,
      note: `NIS: ${nis || '-'}`,
      icon: GraduationCap,
      iconClass: 'text-cyan-700',
      // The student number travels in the router's state, not in the address, so the student page
      // has to read it from there.
      onChoose: () => navigate('/siswa', { state: { targetNis: nis } }),
    }));
    return [{ label: 'Data Siswa', hits }];
  }

  return (
    <Finder
      open={isOpen}
      onClose={onClose}
      placeholder="Cari menu, fitur, atau nama siswa..."
      near={pages}
      find={students}
      failure="Data siswa belum bisa dicari."
      delay={PAUSE_MS}
      intro={
        <>
          <p className="font-medium text-ink">Ketik apa saja untuk mulai mencari.</p>
          <p className="pointer-coarse:hidden">
            <kbd className={keyCap}>Ctrl</kbd> + <kbd className={keyCap}>K</kbd> untuk membuka pintasan ini
            kapan saja.
          </p>
        </>
      }
    />
  );
}

/*
 * Puts the counselling pages into a shared layout with menu, bottom bar and greeting, and keeps
 * the note form beside them. The page comes in as a function and receives the opener, so a button
 * in the page and the one in the bar lead to the same form.
 */
import { CalendarClock, HeartHandshake, House, NotebookPen } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useBranding } from '@/core/branding/BrandingProvider';
import { formatLongDate, parseDay } from '@/core/lib/dates';
import { firstName } from '@/core/lib/greeting';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { ModuleFrame } from '@/ui/ModuleFrame';
import { PageHeader } from '@/ui/PageHeader';
import { BKSesiFormModal } from './BKSesiFormModal';

const PAGES = [
  { id: '/bk', label: 'Home', icon: House },
  { id: '/bk/sesi', label: 'Jadwal', icon: CalendarClock },
];
/**
 * Sits in the bar among the pages, but its id is no route: the choice handler must catch it before
 * it navigates.
 */
const NOTE = { id: 'catat', label: 'Catat Bimbingan', icon: NotebookPen, raised: 'bg-accent' };

interface BKFrameProps {
  user: SessionUser;
  /** The page, given what opens the note form. */
  children: (openNote: () => void) => ReactNode;
}

/** The counsellors' two pages. On phones the note form is one tap away from both. */
export function BKFrame({ user, children }: BKFrameProps) {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const today = useToday();
  const { appName } = useBranding();
  // Every opening begins with an empty form.
  const [note, setNote] = useState({ isOpen: false, opening: 0 });
  // The counter is the form's key, so going from 1 to 2 mounts a fresh form. Closing leaves the
  // number alone; the fields are thrown away at the next opening, not at the closing.
  const openNote = () => setNote(({ opening }) => ({ isOpen: true, opening: opening + 1 }));
  return (
    <>
      <ModuleFrame
        menu={[{ label: 'Bimbingan Konseling', places: PAGES }]}
        bar={[PAGES[0]!, NOTE, PAGES[1]!]}
        barMenu={[]}
        chosen={pathname}
        onChoose={id => (id === NOTE.id ? openNote() : navigate(id))}
        header={tabs => (
          <PageHeader
            module={HeartHandshake}
            back="/"
            title={`Halo, ${firstName(user.nama, 'Konselor')}`}
            note={`${appName || 'TAVINELO'} BK · ${formatLongDate(parseDay(today))}`}
            actions={tabs}
          />
        )}
      >
        {children(openNote)}
      </ModuleFrame>
      <BKSesiFormModal
        key={note.opening}
        isOpen={note.isOpen}
        onClose={() => setNote(({ opening }) => ({ isOpen: false, opening }))}
        idSekolah={user.id_sekolah}
        currentUser={user}
      />
    </>
  );
}

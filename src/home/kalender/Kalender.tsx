/*
 * Draws the school calendar page: a month grid beside the list of that month's items, both fed by
 * one query. The month shown, the day opened and whether the new-item form is open are kept here,
 * and the grid and panels report back through callbacks. Editors may also pull national holidays,
 * add items and delete them. Changes are written by the mutations, which refresh the query, so
 * this page never alters the list itself.
 */
import { useQuery } from '@tanstack/react-query';
import { CalendarDays, ChevronLeft, ChevronRight, Download, Plus } from 'lucide-react';
import { useState } from 'react';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { isUnread } from '@/ui/isUnread';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Panel } from '@/ui/Panel';
import { SkeletonRows } from '@/ui/Skeleton';
import { AgendaItem } from './AgendaItem';
import { AgendaPanel } from './AgendaPanel';
import {
  type CalendarEvent,
  eventsOfDay,
  eventsOfMonth,
  formatAgendaRange,
  isCalendarEditor,
  monthLabel,
  shiftMonth,
} from './agenda';
import { MonthGrid } from './MonthGrid';
import { deleteAgenda, pullNationalHolidays } from './mutations';
import { loadKalender } from './queries';

export function Kalender() {
  const user = useSession();
  // Without a user nothing is drawn, so the calendar below can rely on having a school and a role.
  return user && <SchoolCalendar user={user} />;
}

function SchoolCalendar({ user: { id_sekolah, role } }: { user: SessionUser }) {
  const today = useToday();
  const calendar = useQuery(loadKalender(id_sekolah));
  // A month is the first seven characters of a day: "2026-08-17" gives "2026-08". This is only the
  // starting value; when today changes while the page is open, the chosen month stays.
  const [month, setMonth] = useState(today.slice(0, 7));
  // Null means that the day panel is closed. MonthGrid sets a day only on a phone; elsewhere it
  // shows its own card.
  const [openDay, setOpenDay] = useState<string | null>(null);
  const [isAdding, setAdding] = useState(false);
  // With no data yet the grid still draws its days, only without items.
  const events = calendar.data ?? [];
  // An empty grid would look like a month without items, so the header says when the items could
  // not be read.
  const isMissing = isUnread(calendar);
  const isEditor = isCalendarEditor(role);
  // deleteAgenda gives false when the question is declined or the delete fails; the day panel then
  // stays open.
  const remove = async (event: CalendarEvent) => {
    if (await deleteAgenda(event)) setOpenDay(null);
  };
  // Left undefined for everyone else, which keeps AgendaItem from drawing its delete button.
  const onDelete = isEditor ? remove : undefined;

  // Holidays are pulled for the year of the month on view, not for today's year: with "2027-01"
  // shown it is 2027. While the day panel is closed its list is asked for the day '', which
  // matches no dated item, so it stays empty.
  return (
    <Page>
      <PageHeader
        title="Kalender Pendidikan"
        note="Pantau dan kelola seluruh agenda akademik tahunan sekolah secara terpusat, interaktif, dan real-time."
        actions={
          isEditor && (
            <>
              <Button
                icon={Download}
                onClick={() => pullNationalHolidays(id_sekolah, Number(month.slice(0, 4)))}
              >
                Tarik Libur
              </Button>
              <Button variant="primary" icon={Plus} onClick={() => setAdding(true)}>
                Agenda Baru
              </Button>
            </>
          )
        }
      />
      <div className="grid items-start gap-4 xl:grid-cols-[1fr_20rem]">
        <Card flush>
          <header className="flex flex-wrap items-center gap-1 px-4 py-3 lg:px-5">
            <h2 className="flex-1 text-base">{monthLabel(month)}</h2>
            <div className="flex items-center gap-1">
              <IconButton
                icon={ChevronLeft}
                label="Bulan sebelumnya"
                onClick={() => setMonth(shiftMonth(month, -1))}
              />
              <Button onClick={() => setMonth(today.slice(0, 7))}>Hari Ini</Button>
              <IconButton
                icon={ChevronRight}
                label="Bulan berikutnya"
                onClick={() => setMonth(shiftMonth(month, 1))}
              />
            </div>
            {isMissing ? (
              <p className="w-full text-sm text-trouble">Agenda belum bisa dimuat.</p>
            ) : (
              <p className="w-full text-muted text-sm">
                Pilih tanggal untuk melihat atau mengelola rincian acara.
              </p>
            )}
          </header>
          <MonthGrid month={month} today={today} events={events} onOpenDay={setOpenDay} />
        </Card>
        <Card title="Agenda Terjadwal" note={monthLabel(month)}>
          <AsyncView
            query={calendar}
            errorTitle="Agenda belum bisa dimuat"
            loading={<SkeletonRows rows={4} picture={false} />}
            isEmpty={all => eventsOfMonth(all, month).length === 0}
            empty={
              <EmptyState
                icon={CalendarDays}
                title="Bulan yang Tenang"
                text={`Belum ada agenda yang tercatat pada bulan ${monthLabel(month).split(' ')[0]}.`}
              />
            }
          >
            {all => (
              <ul className="space-y-4">
                {eventsOfMonth(all, month).map(event => (
                  <AgendaItem key={event.id} event={event} dated onDelete={onDelete} />
                ))}
              </ul>
            )}
          </AsyncView>
        </Card>
      </div>

      <Panel
        open={openDay !== null}
        onClose={() => setOpenDay(null)}
        title="Agenda Detail"
        note={openDay && formatAgendaRange({ tanggal: openDay, tanggal_akhir: null })}
      >
        <ul className="space-y-4">
          {eventsOfDay(events, openDay ?? '').map(event => (
            <AgendaItem key={event.id} event={event} onDelete={onDelete} />
          ))}
        </ul>
      </Panel>
      {isAdding && <AgendaPanel idSekolah={id_sekolah} onClose={() => setAdding(false)} />}
    </Page>
  );
}

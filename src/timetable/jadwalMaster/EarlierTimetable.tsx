/*
 * Offers to copy the timetable of an earlier semester into the current one, and shows nothing
 * while the query has no such semester to offer. The button hands that semester's scope to
 * takeOverTimetable and reports the number of copied lessons.
 */
import { useQuery } from '@tanstack/react-query';
import { CopyPlus } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { Notice } from '@/ui/Notice';
import type { TimetableScope } from '../shared/slots';
import { takeOverTimetable } from './mutations';
import { earlierTimetable } from './queries';

/** A semester begins with an empty week. Most schools go on with the last one and change a few lessons. */
export function EarlierTimetable({ scope }: { scope: TimetableScope }) {
  const { data: earlier } = useQuery(earlierTimetable(scope));
  const [isBusy, setBusy] = useState(false);
  // Covers loading and a failed query too: the offer is an extra, so neither gets a message.
  if (!earlier) return null;

  async function takeOver(from: TimetableScope) {
    setBusy(true);
    try {
      const count = await takeOverTimetable(scope, from);
      // With a count of zero nothing was copied, so no success is announced.
      if (count > 0) dialogService.toast(`${count} jam pelajaran berhasil disalin!`, 'success');
    } catch (error) {
      dialogService.toast(`Gagal menyalin jadwal: ${messageOf(error)}`, 'error');
    }
    // Reached after a failure as well, because the catch does not throw again; the button can then
    // be tried once more.
    setBusy(false);
  }

  return (
    <Notice title={`Jadwal Semester ${scope.semester} ${scope.tahun_ajaran} masih kosong`}>
      <p>Salin jadwal semester lalu dengan guru dan ruangnya, lalu ubah yang berbeda.</p>
      <Button size="sm" icon={CopyPlus} busy={isBusy} className="mt-2" onClick={() => takeOver(earlier)}>
        Salin Jadwal Semester {earlier.semester} {earlier.tahun_ajaran}
      </Button>
    </Notice>
  );
}

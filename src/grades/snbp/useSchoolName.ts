/*
 * Gives the school's name from the session, or looks it up once and writes it back into the
 * session record, so that later visits needn't ask again.
 */
import { useEffect, useState } from 'react';
import { fetchSchoolBoot } from '@/core/session/schoolBoot';
import { readSession, type SessionUser, writeSession } from '@/core/session/sessionRecord';

/** The school's name; older records of the session lack it, and get it here. Null while it is looked up. */
export function useSchoolName({ id_sekolah: idSekolah, nama_sekolah }: SessionUser): string | null {
  const known = nama_sekolah?.trim() ?? '';
  // Without a school id there is nothing to ask, so the result is '' at once instead of a lasting
  // null.
  const isMissing = known === '' && Boolean(idSekolah);
  const [found, setFound] = useState<string | null>(null);
  useEffect(() => {
    if (!isMissing) return;
    let isOpen = true;
    fetchSchoolBoot(idSekolah)
      .then(school => school?.nama_sekolah?.trim() ?? '')
      .catch(() => null)
      .then(name => {
        if (!isOpen) return;
        // A failed or empty lookup ends as '', since null would mean it still runs.
        setFound(name ?? '');
        // Read afresh, as the session may have changed during the request; a record of another
        // school is left alone.
        const record = readSession();
        if (name && record?.id_sekolah === idSekolah && !record.nama_sekolah?.trim())
          writeSession({ ...record, nama_sekolah: name });
      });
    return () => {
      isOpen = false;
    };
  }, [idSekolah, isMissing]);
  return isMissing ? found : known;
}

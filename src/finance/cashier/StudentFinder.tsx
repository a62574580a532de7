/*
 * Finds a student by name or number and hands the chosen one to the caller. Typed or scanned text
 * is first cut down to a key, which is searched as it stands; only when that finds nobody is it
 * taken for a number that may have changed, and searched once more under the current one.
 */
import { UserRound } from 'lucide-react';
import { findStudents } from '@/core/backend/personSearch';
import { currentNis, learnNumbers } from '@/core/lib/studentNumbers';
import { Finder } from '@/ui/Finder';
import { scannedKey } from './counterQueries';
import type { Customer } from './posting';

export const FINDER_HINT = 'Ketik nama atau NIS siswa...';
const SHORTEST = 2;

interface StudentFinderProps {
  open: boolean;
  onClose: () => void;
  idSekolah: string;
  onChoose: (siswa: Customer) => void;
}

/** The counter's search. Hand scanners type into it too: what follows a card's number is left out. */
export function StudentFinder({ open, onClose, idSekolah, onChoose }: StudentFinderProps) {
  return (
    <Finder
      open={open}
      onClose={onClose}
      placeholder={FINDER_HINT}
      failure="Data siswa belum bisa dicari."
      intro="Ketik minimal 2 huruf untuk mencari."
      nothing={text =>
        text.trim().length < SHORTEST ? 'Ketik minimal 2 huruf untuk mencari.' : 'Siswa tidak ditemukan.'
      }
      delay={200}
      find={async (text, signal) => {
        const key = scannedKey(text);
        if (key.length < SHORTEST) return [];
        // Leavers are included because they can still owe for their time here.
        const search = (text: string) =>
          findStudents(idSekolah, text, { signal, limit: 15, withLeavers: true });
        let found = await search(key);
        if (found.length === 0) {
          // The numbers must be loaded before currentNis can look the key up. If it gives back the
          // same key, a second search would only repeat the first.
          await learnNumbers(idSekolah);
          const nis = currentNis(idSekolah, key);
          if (nis !== key) found = await search(nis);
        }
        const hits = found.map(student => ({
          key: student.nis,
          title: student.nama,
          // As large as the name: two children may share it.
          note: (
            <span className="font-medium text-ink text-sm">
              {student.kelas || '-'} • NIS {student.nis}
            </span>
          ),
          icon: UserRound,
          onChoose: () => onChoose(student),
        }));
        return [{ label: 'Siswa', hits }];
      }}
    />
  );
}

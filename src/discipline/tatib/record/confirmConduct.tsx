/*
 * Asks the user to confirm a conduct record before it is stored. It first searches the server for
 * the same form of conduct entered for this student on the same date under another id, then opens
 * a dialog that names the colleague if there is one. It resolves to the user's answer and writes
 * nothing; saving is left to the caller.
 */
import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import { Badge } from '@/ui/Badge';
import { Facts } from '@/ui/Facts';
import { Notice } from '@/ui/Notice';
import type { ConductKind } from '../../shared/points';
import type { Paradigm } from '../paradigm';
import type { ConductRule } from '../rules/queries';
import { wordingOf } from './recordForm';
import { about, type Recording } from './saveTatibRecord';

/**
 * The dialog opens only after the search has settled, so this limit of 4 seconds keeps a slow
 * connection from holding it back.
 */
const PATIENCE_MS = 4000;

/** Who else has entered the very same of this child today. Without a line nobody knows, and the record may wait all the same. */
async function readColleague(recording: Recording, bentuk_pelanggaran: string): Promise<string | undefined> {
  // The date comes from the entry, as it does for the stored row, so both refer to the same day.
  const { id_sekolah, nis, tanggal } = about(recording);
  // Only `data` is read. The client reports a failed or timed-out request through `error` instead
  // of throwing, so such a failure gives undefined here and the user can still go on.
  const { data } = await supabase
    .from('pelanggaran')
    .select('pelapor')
    .match({ id_sekolah, nis, tanggal, bentuk_pelanggaran })
    .neq('id', recording.entry.id)
    .order('created_at', { ascending: false })
    .limit(1)
    .abortSignal(AbortSignal.timeout(PATIENCE_MS));
  // Undefined when no row was found. A row without a reporter's name still has to warn, so it
  // yields 'petugas lain'.
  return data?.[0] && (data[0].pelapor || 'petugas lain');
}

/** Nobody can take such a record back, and the family hears of it at once. */
export async function confirmConduct(
  recording: Recording,
  { kind, paradigm, rule }: { kind: ConductKind; paradigm: Paradigm; rule: ConductRule },
): Promise<boolean> {
  const { student } = recording;
  const { save, form, points } = wordingOf(kind, paradigm);
  const colleague = await readColleague(recording, rule.jenis_pelanggaran);
  const { isConfirmed } = await dialogService.fire({
    icon: colleague ? 'warning' : 'question',
    title: `${save}?`,
    html: (
      <div className="space-y-3 text-left text-ink">
        {colleague && <Notice tone="attention">Hari ini {colleague} sudah mencatat hal yang sama.</Notice>}
        <Facts
          facts={[
            ['Siswa:', `${student.nama} (${student.kelas ?? '-'})`],
            [`${form}:`, rule.jenis_pelanggaran],
            [
              'Bobot Nilai:',
              <Badge key="poin" tone="accent">
                {points(rule.poin)}
              </Badge>,
            ],
          ]}
        />
        <p className="text-muted text-sm">
          Catatan ini tidak dapat diubah atau dihapus, dan orang tua langsung diberi tahu.
        </p>
      </div>
    ),
    confirmButtonText: 'Ya, Simpan',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

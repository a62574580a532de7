/*
 * Explains in fixed text what lite mode turns off and for which devices; it contains no switch and
 * changes no setting, and its visibility is up to the caller.
 */
import { Panel } from '@/ui/Panel';

export function LiteModePanel({ open, onClose }: { open: boolean; onClose: () => void }) {
  return (
    <Panel open={open} onClose={onClose} size="sm" title="Lite Mode" note="Optimasi Performa">
      <p>
        Matikan <strong>animasi berat, efek blur,</strong> dan <strong>transisi halaman</strong> untuk
        meningkatkan kecepatan.
      </p>
      <p className="mt-3 text-muted">
        Sangat direkomendasikan untuk HP dengan RAM 2-3GB atau PC spesifikasi lama. Tampilan sedikit lebih
        ringkas, namun jauh lebih mulus.
      </p>
    </Panel>
  );
}

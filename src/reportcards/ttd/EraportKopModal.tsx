/*
 * Puts the school's letterhead editor into a panel and passes each saved letterhead on to the
 * caller. It keeps no state: the caller decides when the panel is open, and the editor reports
 * through onConfigUpdated.
 */
import { MasterKopSettings } from '@/core/documents/kopEditor/MasterKopSettings';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { Badge } from '@/ui/Badge';
import { Panel } from '@/ui/Panel';

interface EraportKopModalProps {
  isOpen: boolean;
  onClose: () => void;
  idSekolah: string;
  /**
   * Runs when the editor reports a save. The panel stays open then, as only onClose is tied to
   * closing.
   */
  onConfigUpdated: (kop: MasterKopConfig) => void;
}

/** The letterhead of all the school's documents, edited from the report cards. */
export function EraportKopModal({ isOpen, onClose, idSekolah, onConfigUpdated }: EraportKopModalProps) {
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="xl"
      closesByButton
      title={
        <>
          Master Kop Surat Sekolah <Badge tone="accent">Terpusat & Sinkron</Badge>
        </>
      }
      note="Pengaturan ini otomatis diterapkan pada cetak E-Raport, Piket, Tatib, Persuratan, dan seluruh dokumen resmi."
    >
      <MasterKopSettings
        idSekolah={idSekolah}
        hideHeader
        defaultPreviewType="rapor"
        onSaved={onConfigUpdated}
      />
    </Panel>
  );
}

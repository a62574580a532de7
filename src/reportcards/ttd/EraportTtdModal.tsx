/*
 * Brings the principal's signature and stamp and the staff signatures together in one panel with
 * two tabs. The letterhead is the common ground: the first tab edits its signature fields, and the
 * second takes its signature scale from it. That is why both tabs wait for the letterhead, while
 * the staff list may arrive later.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { AsyncView } from '@/ui/AsyncView';
import { Panel } from '@/ui/Panel';
import { SkeletonList } from '@/ui/Skeleton';
import { Tabs } from '@/ui/Tabs';
import { PrincipalSignature } from './PrincipalSignature';
import { StaffSignatures } from './StaffSignatures';
import { letterhead, staffList } from './signatures';

interface EraportTtdModalProps {
  isOpen: boolean;
  onClose: () => void;
  idSekolah: string;
  /**
   * Called from the principal's tab only; staff signatures are not part of the letterhead.
   */
  onKopUpdated: (kop: MasterKopConfig) => void;
}

/** The signatures and the stamp that report cards carry on demand. */
export function EraportTtdModal({ isOpen, onClose, idSekolah, onKopUpdated }: EraportTtdModalProps) {
  const kop = useQuery(letterhead(idSekolah));
  // The whole query is handed to StaffSignatures, not just its rows, so a slow or failed list does
  // not hold back the principal's tab.
  const staff = useQuery(staffList(idSekolah));
  const [tab, setTab] = useState<'kepsek' | 'pegawai'>('kepsek');
  // Counts members with a non-empty ttd_url. Until the list is there the tab reads (0/–), later
  // for example (3/12).
  const signed = staff.data?.filter(member => member.ttd_url).length ?? 0;
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="xl"
      closesByButton
      title="Pengelolaan TTD Digital & Stempel Sekolah"
      note="Akses khusus Admin, Kepala Sekolah & TU — digunakan saat opsi &quot;TTD Digital&quot; diaktifkan pada E-Raport"
    >
      <Tabs
        value={tab}
        onChange={setTab}
        tabs={[
          { value: 'kepsek', label: 'Kepala Sekolah & Stempel' },
          {
            value: 'pegawai',
            label: `TTD Wali Kelas / Pegawai (${signed}/${staff.data?.length ?? '–'})`,
          },
        ]}
      >
        <AsyncView
          query={kop}
          loading={<SkeletonList rows={5} />}
          errorTitle="Kop surat sekolah belum bisa dimuat"
        >
          {stored => (
            // Both stay: what was drawn or typed in one is there again after a look at the other.
            <>
              <div hidden={tab !== 'kepsek'}>
                <PrincipalSignature idSekolah={idSekolah} kop={stored} onSaved={onKopUpdated} />
              </div>
              <div hidden={tab !== 'pegawai'}>
                <StaffSignatures idSekolah={idSekolah} staff={staff} scale={stored.ttdScale} />
              </div>
            </>
          )}
        </AsyncView>
      </Tabs>
    </Panel>
  );
}

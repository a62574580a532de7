/*
 * Holds together the three payroll tabs and the dialog that calculates pay for the whole staff.
 * Staff search, page and month live here because only the chosen tab is mounted, and state inside
 * a tab is lost on leaving it. The staff query is passed down to the first tab, while the other
 * two get the month and read its slips themselves. When a mass run succeeds, its month becomes the
 * shared one and the approval tab opens on it.
 */
import { useQuery } from '@tanstack/react-query';
import { Calculator } from 'lucide-react';
import { useState } from 'react';
import { localDate } from '@/core/lib/dates';
import { Button } from '@/ui/Button';
import { Figures } from '@/ui/Figures';
import { Money } from '@/ui/Money';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Tabs } from '@/ui/Tabs';
import { MenuInfoButton } from '../MenuInfoButton';
import type { FinanceTabProps } from '../tabs';
import { ArsipSlipGaji } from './ArsipSlipGaji';
import { MasterTarif } from './MasterTarif';
import { PersetujuanGaji } from './PersetujuanGaji';
import { ProsesGajiMassalModal } from './ProsesGajiMassalModal';
import { monthlySlips, staffPage } from './queries';

type PayrollTab = 'master' | 'approval' | 'arsip';

/** The school's salaries: what each earns, the month's drafts, and the slips of earlier months. */
export function Penggajian({ idSekolah, userRole }: FinanceTabProps) {
  const [tab, setTab] = useState<PayrollTab>('master');
  const [search, setSearch] = useState('');
  const [page, setPage] = useState(0);
  const [isRunning, setRunning] = useState(false);
  // Cuts a date such as 2025-03-14 down to 2025-03. It is worked out at each render, whereas the
  // month below only starts from it.
  const thisMonth = localDate().slice(0, 7);
  // Shared by the approval and archive tabs. Choosing another month here doesn't touch the header
  // figure, which stays with the current one.
  const [periode, setPeriode] = useState(thisMonth);

  const staff = useQuery(staffPage(idSekolah, search, page));
  const slips = useQuery(monthlySlips(idSekolah, thisMonth));
  // Drafts don't count yet: a draft of 3,000,000, an approved slip of 2,000,000 and a paid one of
  // 1,500,000 give 3,500,000. The sum stays undefined until the slips are loaded, which keeps "not
  // known" apart from 0.
  const payable = slips.data
    ?.filter(({ detail }) => detail.status !== 'Draft')
    .reduce((sum, { detail }) => sum + detail.thp_bersih, 0);

  const slipTab = { idSekolah, periode, onPeriode: setPeriode };
  return (
    <Page>
      <PageHeader
        title={
          <>
            Penggajian Pegawai <MenuInfoButton menuId="penggajian" />
          </>
        }
        note="Sistem Payroll & Kompensasi SDM Sekolah"
        actions={
          <Button
            // The approval has a main button of its own.
            variant={tab === 'approval' ? 'quiet' : 'primary'}
            icon={Calculator}
            title="Proses Gaji Massal"
            onClick={() => setRunning(true)}
          >
            Hitung Gaji Bulan Ini
          </Button>
        }
      />
      <Figures
        label="Penggajian"
        amounts
        figures={[
          {
            key: 'pegawai',
            label: 'Total Pegawai Aktif',
            value: staff.data ? `${staff.data.total} Orang` : '-',
          },
          { key: 'cair', label: 'Total Pencairan Bulan Ini', value: <Money value={payable} /> },
        ]}
      />
      <Tabs
        value={tab}
        onChange={setTab}
        tabs={[
          { value: 'master', label: 'Master & Tarif' },
          { value: 'approval', label: 'Persetujuan' },
          { value: 'arsip', label: 'Riwayat Slip' },
        ]}
      >
        {tab === 'master' && (
          <MasterTarif
            idSekolah={idSekolah}
            staff={staff}
            search={search}
            onSearch={text => {
              setSearch(text);
              // The old page number belonged to the former result; a new search has to start at
              // its first rows.
              setPage(0);
            }}
            page={page}
            onPage={setPage}
          />
        )}
        {tab === 'approval' && <PersetujuanGaji {...slipTab} userRole={userRole} />}
        {tab === 'arsip' && <ArsipSlipGaji {...slipTab} />}
      </Tabs>
      {isRunning && (
        <ProsesGajiMassalModal
          idSekolah={idSekolah}
          onClose={() => setRunning(false)}
          onSuccess={issued => {
            setRunning(false);
            // The run may have been for a month other than the one selected. Without this line the
            // approval tab could open on a list that lacks the new drafts.
            setPeriode(issued);
            setTab('approval');
          }}
        />
      )}
    </Page>
  );
}

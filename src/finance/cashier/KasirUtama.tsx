import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { MenuInfoButton } from '../shared/MenuInfoButton';
import type { FinanceTabProps } from '../tabs';

export function KasirUtama(_: FinanceTabProps) {
  return (
    <Page>
      <PageHeader
        title={
          <>
            Kasir Utama <MenuInfoButton menuId="kasir" />
          </>
        }
        note="Loket Pembayaran Siswa & Cetak Kwitansi"
      />
    </Page>
  );
}

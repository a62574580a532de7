import { School } from 'lucide-react';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';

/** Stands in place of what needs a class. */
export const ChooseClass = ({ text }: { text: string }) => (
  <Card>
    <EmptyState icon={School} title="Pilih Ruang Kelas Terlebih Dahulu" text={text} />
  </Card>
);

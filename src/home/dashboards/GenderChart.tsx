import { useEffect } from 'react';
import { screen } from '@/core/app/screen';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { ChartFrame, chartColors } from '@/ui/ChartFrame';
import { EmptyState } from '@/ui/EmptyState';
import { Skeleton } from '@/ui/Skeleton';

const GenderBars = screen(() => import('./charts'), 'GenderBars');

/** A class and how many boys and girls it has, named as the chart calls them. */
export interface ClassGenders {
  name: string;
  'Laki-laki': number;
  Perempuan: number;
}

interface GenderChartProps {
  title: string;
  tag: string;
  query: Loadable<ClassGenders[]>;
}

export function GenderChart({ title, tag, query }: GenderChartProps) {
  const { data = [] } = query;
  // The charts' code comes beside the figures; a failure is met again, and told, when they are drawn.
  useEffect(() => void GenderBars.load().catch(() => undefined), []);
  const [boys, girls] = (['Laki-laki', 'Perempuan'] as const).map(key =>
    data.reduce((sum, entry) => sum + entry[key], 0),
  );
  return (
    <ChartFrame
      title={
        <>
          {title} <Badge className="ml-1">{tag}</Badge>
        </>
      }
      note="Laki-laki vs Perempuan per kelas"
      summary={`${data.length} kelas: ${boys} laki-laki dan ${girls} perempuan`}
      legend={[
        { label: 'Laki-laki', color: chartColors[4]!, value: boys || undefined },
        { label: 'Perempuan', color: chartColors[3]!, value: girls || undefined },
      ]}
    >
      <AsyncView
        query={query}
        errorTitle="Data demografi belum bisa dimuat"
        loading={<Skeleton className="size-full" />}
        empty={<EmptyState title="Data demografi belum tersedia." />}
      >
        {classes => <GenderBars classes={classes} />}
      </AsyncView>
    </ChartFrame>
  );
}

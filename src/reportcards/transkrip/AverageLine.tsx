import {
  CartesianGrid,
  Line,
  LineChart,
  ReferenceLine,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import { chartColors } from '@/ui/ChartFrame';
import type { TranscriptPeriod } from './transcript';

const AXIS = { axisLine: false, tickLine: false, tick: { fill: 'var(--color-muted)' } };

/** Drawn at once: what is printed must be whole. */
export function AverageLine({ periods, target }: { periods: TranscriptPeriod[]; target: string }) {
  return (
    <ResponsiveContainer>
      <LineChart data={periods} margin={{ top: 16, right: 24, bottom: 0, left: 0 }}>
        <CartesianGrid vertical={false} strokeDasharray="4 4" stroke="var(--color-line)" />
        <XAxis dataKey="name" padding={{ left: 24, right: 24 }} {...AXIS} />
        <YAxis width={36} domain={['auto', 100]} {...AXIS} />
        <Tooltip isAnimationActive={false} />
        <ReferenceLine
          y={85}
          stroke="var(--color-good)"
          strokeDasharray="6 4"
          ifOverflow="extendDomain"
          label={{ value: target, position: 'insideBottomRight', fill: 'var(--color-good)' }}
        />
        <Line
          type="monotone"
          dataKey="rataRata"
          name="Rata-rata Rapor"
          stroke={chartColors[0]}
          strokeWidth={2.5}
          dot={{ r: 4, fill: chartColors[0] }}
          isAnimationActive={false}
        />
      </LineChart>
    </ResponsiveContainer>
  );
}

/*
 * Draws a student's semester averages as a line chart with a dashed target line. The y axis starts
 * just below the lower of the worst average and the target, so small differences stay visible.
 */
import { CartesianGrid, Line, LineChart, ReferenceLine, ResponsiveContainer, XAxis, YAxis } from 'recharts';
import { chartColors } from '@/ui/ChartFrame';
import { CHART_AXIS, CHART_TOOLTIP } from '@/ui/chartLook';
import type { TranscriptPeriod } from './transcript';

/**
 * Also takes part in the choice of ticks, so the target line stays in view when all averages lie
 * above it.
 */
const TARGET = 85;

/** Round numbers from below the averages and the target up to 100. */
function ticksFor(periods: readonly TranscriptPeriod[]): number[] {
  const lowest = Math.min(TARGET, ...periods.map(({ rataRata }) => rataRata)) - 2;
  // With a lowest average of 78, lowest is 76, the step 5 and the ticks run from 75 to 100. With
  // 60 it is 58, the step 10 and the ticks start at 50.
  const step = lowest < 65 ? 10 : 5;
  const first = Math.max(0, Math.floor(lowest / step) * step);
  // 100 and first are both multiples of step, so the length is a whole number and the last tick is
  // 100.
  return Array.from({ length: (100 - first) / step + 1 }, (_, at) => first + at * step);
}

/** Drawn at once: what is printed must be whole. */
export function AverageLine({ periods, target }: { periods: TranscriptPeriod[]; target: string }) {
  const ticks = ticksFor(periods);
  return (
    <ResponsiveContainer>
      <LineChart data={periods} margin={{ top: 16, right: 24, bottom: 0, left: 0 }}>
        <CartesianGrid vertical={false} strokeDasharray="4 4" stroke="var(--color-line)" />
        <XAxis dataKey="name" padding={{ left: 32, right: 32 }} interval="preserveStartEnd" {...CHART_AXIS} />
        <YAxis width={36} domain={[ticks[0]!, 100]} ticks={ticks} interval={0} {...CHART_AXIS} />
        {CHART_TOOLTIP}
        <ReferenceLine
          y={TARGET}
          stroke="var(--color-good)"
          strokeDasharray="6 4"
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

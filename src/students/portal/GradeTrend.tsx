/*
 * Draws a student's scores as a line chart, one point per entry in the order given.
 */
import { CartesianGrid, Line, LineChart, ResponsiveContainer, XAxis, YAxis } from 'recharts';
import { chartColors } from '@/ui/ChartFrame';
import { CHART_AXIS, CHART_TOOLTIP } from '@/ui/chartLook';
import type { trendOf } from './record';

/**
 * The axis is fixed at 0 to 100, so a move from 78 to 80 looks as small as it is. The container
 * takes its size from its parent, which must have a height.
 */
export default function GradeTrend({ points }: { points: ReturnType<typeof trendOf> }) {
  return (
    <ResponsiveContainer>
      <LineChart data={points} margin={{ top: 8, right: 12, bottom: 0, left: 0 }}>
        <CartesianGrid vertical={false} stroke="var(--color-line)" />
        <XAxis dataKey="name" padding={{ left: 28, right: 28 }} {...CHART_AXIS} />
        <YAxis width={32} domain={[0, 100]} {...CHART_AXIS} />
        {CHART_TOOLTIP}
        <Line
          type="monotone"
          dataKey="skor"
          name="Skor"
          stroke={chartColors[0]}
          strokeWidth={2}
          isAnimationActive={false}
        />
      </LineChart>
    </ResponsiveContainer>
  );
}

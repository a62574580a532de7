/*
 * Draws the two trend charts with Recharts, a line for marks and stacked bars for teacher
 * attendance. Both take finished points with a name for the x axis and share the axis look and the
 * tooltip. Animation is off in both, and each fills the box its parent gives it.
 */
import { Bar, BarChart, LabelList, Line, LineChart, ResponsiveContainer, XAxis, YAxis } from 'recharts';
import { chartColors } from '@/ui/ChartFrame';
import { CHART_AXIS, CHART_TOOLTIP } from '@/ui/chartLook';
import { showNumber } from '@/ui/numbers';
import type { DisciplinePoint } from '../shared/teacherRadar';
import { DISCIPLINE_SERIES } from './disciplineSeries';

/** No grid but the zero line. */
const GROUND = { ...CHART_AXIS, axisLine: { stroke: 'var(--color-edge)' } };

/** The school's mean mark; the line passes over days without marks. */
export function AkademikTrendChart({ data }: { data: { name: string; skor: number }[] }) {
  // A score of 0 stands for no marks, so the field is dropped. Scores 78, 0, 81 become 78, a gap
  // and 81, and connectNulls joins the two ends. With the 0 left in, the line would dive and the y
  // axis would start at -5 instead of 73.
  const points = data.map(point => (point.skor > 0 ? point : { name: point.name }));
  // The last point that still has a score is the one that gets a written value. It is -1 if no day
  // has marks, and then no label matches.
  const last = points.findLastIndex(point => 'skor' in point);
  return (
    <ResponsiveContainer>
      <LineChart data={points} margin={{ top: 16, right: 36, bottom: 0, left: 12 }}>
        <XAxis dataKey="name" padding={{ left: 8, right: 8 }} {...GROUND} />
        <YAxis hide domain={['dataMin - 5', 'dataMax + 5']} />
        {CHART_TOOLTIP}
        <Line
          dataKey="skor"
          name="Rata-rata"
          connectNulls
          stroke={chartColors[0]}
          strokeWidth={2}
          dot={{ r: 3, fill: chartColors[0] }}
          isAnimationActive={false}
        >
          <LabelList
            dataKey="skor"
            content={({ x, y, value, index }) =>
              index === last ? (
                <text x={Number(x) + 8} y={Number(y) + 4} fill="var(--color-ink)" fontWeight={600}>
                  {showNumber(Number(value))}
                </text>
              ) : null
            }
          />
        </Line>
      </LineChart>
    </ResponsiveContainer>
  );
}

/** How the teachers of each day were there. */
export function DisiplinTrendChart({ data }: { data: DisciplinePoint[] }) {
  // The bars share one stackId, so a day's series pile up in a single column in the order of
  // DISCIPLINE_SERIES. Each key there must name a number in DisciplinePoint.
  return (
    <ResponsiveContainer>
      <BarChart data={data} margin={{ top: 4, right: 0, bottom: 0, left: 0 }} maxBarSize={44}>
        <XAxis dataKey="name" {...GROUND} />
        {CHART_TOOLTIP}
        {DISCIPLINE_SERIES.map(({ key, label, color }) => (
          <Bar key={key} dataKey={key} name={label} stackId="guru" fill={color} isAnimationActive={false} />
        ))}
      </BarChart>
    </ResponsiveContainer>
  );
}

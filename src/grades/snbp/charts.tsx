import {
  Bar,
  BarChart,
  CartesianGrid,
  Line,
  LineChart,
  ReferenceLine,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import { CHART_AXIS, TOOLTIP_LOOK } from '@/ui/chartLook';

/** A point in time, with the values of its series. */
export interface MarkPoint {
  semester: string;
  shortSem: string;
  [series: string]: string | number | null;
}

export interface MarkSeries {
  key: string;
  name: string;
  color: string;
  /** Drawn thicker than the others. */
  isMain?: boolean;
  isDashed?: boolean;
}

const MARGIN = { top: 8, right: 12, bottom: 0, left: 0 };

/** Marks keep one scale from student to student, with a line where passing begins. */
const FRAME = [
  <CartesianGrid key="grid" vertical={false} stroke="var(--color-line)" />,
  <YAxis key="marks" width={32} domain={[0, 100]} ticks={[0, 25, 50, 75, 100]} {...CHART_AXIS} />,
  <ReferenceLine key="pass" y={75} stroke="var(--color-muted)" strokeDasharray="4 4" />,
];

/** Marks of one moment side by side. */
export function MarkBars({
  name,
  bars,
}: {
  name: string;
  bars: { label: string; value: number; color: string }[];
}) {
  return (
    <ResponsiveContainer>
      <BarChart
        data={bars.map(({ color, ...bar }) => ({ ...bar, fill: color }))}
        margin={MARGIN}
        maxBarSize={56}
      >
        {FRAME}
        <XAxis dataKey="label" {...CHART_AXIS} />
        <Tooltip {...TOOLTIP_LOOK} />
        <Bar dataKey="value" name={name} radius={[4, 4, 0, 0]} isAnimationActive={false} />
      </BarChart>
    </ResponsiveContainer>
  );
}

/** Marks across semesters; a line passes over a semester without one. */
export function MarkLines({ points, series }: { points: MarkPoint[]; series: readonly MarkSeries[] }) {
  return (
    <ResponsiveContainer>
      <LineChart data={points} margin={MARGIN}>
        {FRAME}
        <XAxis dataKey="shortSem" {...CHART_AXIS} />
        <Tooltip
          {...TOOLTIP_LOOK}
          labelFormatter={(label, [point]) => (point?.payload as MarkPoint | undefined)?.semester ?? label}
        />
        {series.map(({ key, name, color, isMain, isDashed }) => (
          <Line
            key={key}
            type="monotone"
            connectNulls
            dataKey={key}
            name={name}
            stroke={color}
            strokeWidth={isMain ? 3 : 2}
            strokeDasharray={isDashed ? '6 4' : undefined}
            dot={{ r: 3.5, fill: color, strokeDasharray: 'none' }}
            isAnimationActive={false}
          />
        ))}
      </LineChart>
    </ResponsiveContainer>
  );
}

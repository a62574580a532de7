/*
 * Draws the dashboards' two charts: stacked bars of boys and girls for each class, and areas of
 * present and absent students for each day. Both fill the box they are given and share grid, axis
 * look and tooltip. The cards import this module on demand, which keeps the chart library out of
 * their own code; from GenderChart only a type comes back, so the two don't load each other.
 */
import { Area, AreaChart, Bar, BarChart, CartesianGrid, ResponsiveContainer, XAxis, YAxis } from 'recharts';
import { chartColors } from '@/ui/ChartFrame';
import { CHART_AXIS, CHART_TOOLTIP } from '@/ui/chartLook';
import { type DayPoint, PRESENCE_COLORS } from './admin/presence';
import type { ClassGenders } from './GenderChart';

const GRID = <CartesianGrid vertical={false} stroke="var(--color-line)" />;

/** A bar for each class; more classes than fit stay readable and scroll. */
export function GenderBars({ classes }: { classes: ClassGenders[] }) {
  // Each class gets at least 18 pixels, with 32 added for the axis: 40 classes need 752, and a
  // narrower frame scrolls sideways. An interval of 0 keeps every class name on the axis. The
  // girls are stacked on top, so only their bar has rounded upper corners.
  return (
    <div className="h-full overflow-x-auto overflow-y-hidden">
      <div className="h-full" style={{ minWidth: classes.length * 18 + 32 }}>
        <ResponsiveContainer>
          <BarChart data={classes} margin={{ top: 4, right: 4, bottom: 0, left: 0 }} maxBarSize={32}>
            {GRID}
            <XAxis dataKey="name" interval={0} angle={-45} textAnchor="end" height={60} {...CHART_AXIS} />
            <YAxis width={28} allowDecimals={false} {...CHART_AXIS} />
            {CHART_TOOLTIP}
            <Bar dataKey="Laki-laki" stackId="siswa" fill={chartColors[4]} isAnimationActive={false} />
            <Bar
              dataKey="Perempuan"
              stackId="siswa"
              fill={chartColors[3]}
              radius={[4, 4, 0, 0]}
              isAnimationActive={false}
            />
          </BarChart>
        </ResponsiveContainer>
      </div>
    </div>
  );
}

/**
 * Each entry holds the field of DayPoint, the name in the tooltip and the colour. The later one is
 * painted over the earlier.
 */
const SERIES = [
  ['hadir', 'Hadir', PRESENCE_COLORS.hadir],
  ['absen', 'Tidak Hadir', PRESENCE_COLORS.absen],
] as const;

/**
 * A day with 0 and 0 is passed on with its name alone: the axis still shows it, and connectNulls
 * draws the line from the day before to the day after. If just one day has figures, each series
 * marks it with a dot.
 */
export function PresenceTrend({ days }: { days: DayPoint[] }) {
  // On a Sunday nobody is missing: the line passes over a day without lessons in place of falling to nothing.
  const points = days.map(day => (day.hadir + day.absen > 0 ? day : { name: day.name }));
  // In a school's first week there may be one day only, and a line needs two.
  const isSingle = days.filter(day => day.hadir + day.absen > 0).length === 1;
  return (
    <ResponsiveContainer>
      <AreaChart data={points} margin={{ top: 4, right: 12, bottom: 0, left: 0 }}>
        {GRID}
        <XAxis dataKey="name" {...CHART_AXIS} />
        <YAxis width={32} allowDecimals={false} {...CHART_AXIS} />
        {CHART_TOOLTIP}
        {SERIES.map(([key, name, color]) => (
          <Area
            key={key}
            type="monotone"
            connectNulls
            dataKey={key}
            name={name}
            stroke={color}
            strokeWidth={2}
            fill={color}
            fillOpacity={0.12}
            dot={isSingle && { r: 4, fill: color, fillOpacity: 1 }}
            isAnimationActive={false}
          />
        ))}
      </AreaChart>
    </ResponsiveContainer>
  );
}

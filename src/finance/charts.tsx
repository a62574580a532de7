/*
 * Draws money per row as charts that share one look: an area chart of monthly cash in and out, and
 * grouped bars for rows of any shape. Both hand their rows and the property names they plot to the
 * same axis helper, so the scale follows just what is drawn. Axis ticks are shortened to millions,
 * while the tooltip gives the full amount in Rupiah.
 */
import {
  Area,
  AreaChart,
  Bar,
  BarChart,
  CartesianGrid,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import { CHART_AXIS, TOOLTIP_LOOK } from '@/ui/chartLook';
import type { MonthlyCashFlow } from './shared/analytics';
import { formatRupiah } from './shared/keuanganUtils';

/**
 * Has to start with "#": the trend chart cuts off that first character to build a gradient's id,
 * here `kas-10b981`, and refers to it again in the area's fill.
 */
export const IN = '#10b981';
export const OUT = '#f43f5e';

const GRID = <CartesianGrid vertical={false} strokeDasharray="3 3" stroke="var(--color-line)" />;
/** At least a million high: the scale of a year without money would show fractions of a Rupiah. */
const amountAxis = (rows: readonly object[], keys: readonly string[]) => {
  // A missing or unreadable amount counts as 0; a single NaN would make the maximum NaN, and the
  // comparison below would then miss the fixed scale.
  const amounts = rows.flatMap(row => keys.map(key => Number((row as Record<string, unknown>)[key]) || 0));
  // A highest amount of 400,000 gives a scale up to 1,000,000, as do no rows at all; with
  // 2,500,000 the library picks the top itself.
  const highest = Math.max(0, ...amounts) < 1_000_000 ? 1_000_000 : ('auto' as const);
  return { ...CHART_AXIS, width: 66, domain: [0, highest] as [number, number | 'auto'] };
};
const MARGIN = { top: 6, right: 8, bottom: 0, left: 0 };

const TOOLTIP = <Tooltip {...TOOLTIP_LOOK} formatter={value => formatRupiah(value)} />;

/**
 * 2,500,000 becomes "Rp2.5Jt".
 */
const millions = (value: number) => `Rp${value / 1_000_000}Jt`;

export interface CashTrendProps {
  months: readonly MonthlyCashFlow[];
}

export function CashTrend({ months }: CashTrendProps) {
  return (
    <ResponsiveContainer>
      <AreaChart data={[...months]} margin={MARGIN}>
        <defs>
          {[IN, OUT].map(color => (
            <linearGradient key={color} id={`kas-${color.slice(1)}`} x1="0" y1="0" x2="0" y2="1">
              <stop offset="0%" stopColor={color} stopOpacity={0.3} />
              <stop offset="100%" stopColor={color} stopOpacity={0} />
            </linearGradient>
          ))}
        </defs>
        {GRID}
        <XAxis dataKey="month" {...CHART_AXIS} />
        <YAxis tickFormatter={millions} {...amountAxis(months, ['masuk', 'keluar'])} />
        {TOOLTIP}
        {(
          [
            ['masuk', 'Pemasukan', IN],
            ['keluar', 'Pengeluaran', OUT],
          ] as const
        ).map(([key, name, color]) => (
          <Area
            key={key}
            type="monotone"
            dataKey={key}
            name={name}
            stroke={color}
            strokeWidth={3}
            fill={`url(#kas-${color.slice(1)})`}
            isAnimationActive={false}
          />
        ))}
      </AreaChart>
    </ResponsiveContainer>
  );
}

export interface BarSeries {
  /**
   * The row's property to plot. It also serves as the React key, so no two series of a chart may
   * share it.
   */
  key: string;
  name: string;
  color: string;
}

export interface PairBarsProps {
  rows: readonly object[];
  /** The property that names a row. */
  label: string;
  series: readonly BarSeries[];
  /** Every group has room for its name; what is wider than the page scrolls. */
  scrolls?: boolean;
}

/** Room for a group's name, in pixels. */
const LABEL = 88;

/** Two bars beside each other for every row. */
export function PairBars({ rows, label, series, scrolls }: PairBarsProps) {
  // With `scrolls`, 12 rows claim at least 12 × 88 + 70 = 1126 pixels, and the outer box scrolls
  // if it is narrower. Otherwise the chart shrinks to the space there is.
  return (
    <div className="h-full overflow-x-auto overflow-y-hidden">
      <div className="h-full" style={{ minWidth: scrolls ? rows.length * LABEL + 70 : 0 }}>
        <ResponsiveContainer>
          <BarChart data={[...rows]} margin={MARGIN} maxBarSize={40}>
            {GRID}
            <XAxis
              dataKey={label}
              {...CHART_AXIS}
              {...(scrolls && {
                interval: 0,
                // 13 characters stay whole; a name of 14 is cut to 12 and an ellipsis. `interval:
                // 0` keeps the library from dropping names that it finds too close.
                tickFormatter: (name: string) => (name.length > 13 ? `${name.slice(0, 12)}…` : name),
              })}
            />
            <YAxis
              tickFormatter={millions}
              {...amountAxis(
                rows,
                series.map(({ key }) => key),
              )}
            />
            {TOOLTIP}
            {series.map(({ key, name, color }) => (
              <Bar
                key={key}
                dataKey={key}
                name={name}
                fill={color}
                radius={[4, 4, 0, 0]}
                isAnimationActive={false}
              />
            ))}
          </BarChart>
        </ResponsiveContainer>
      </div>
    </div>
  );
}

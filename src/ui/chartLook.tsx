import { Tooltip } from 'recharts';

/** The tooltip of every chart. */
export const CHART_TOOLTIP = (
  <Tooltip
    isAnimationActive={false}
    cursor={{ fill: 'var(--color-sunken)', stroke: 'var(--color-edge)' }}
    contentStyle={{ border: '1px solid var(--color-line)', borderRadius: 8, padding: '6px 10px' }}
    itemStyle={{ color: 'var(--color-ink)', padding: 0 }}
  />
);

/** An axis without a line: its texts alone. */
export const CHART_AXIS = { axisLine: false, tickLine: false, tick: { fill: 'var(--color-muted)' } };

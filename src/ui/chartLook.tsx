import { Tooltip } from 'recharts';
import { showNumber } from './numbers';

/** For tooltips with texts of their own. */
export const TOOLTIP_LOOK = {
  isAnimationActive: false,
  cursor: { fill: 'var(--color-sunken)', stroke: 'var(--color-edge)' },
  contentStyle: { border: '1px solid var(--color-line)', borderRadius: 8, padding: '6px 10px' },
  itemStyle: { color: 'var(--color-ink)', padding: 0 },
};

/** The tooltip of every chart. */
export const CHART_TOOLTIP = (
  <Tooltip {...TOOLTIP_LOOK} formatter={value => (typeof value === 'number' ? showNumber(value) : value)} />
);

/** An axis without a line: its texts alone. */
export const CHART_AXIS = { axisLine: false, tickLine: false, tick: { fill: 'var(--color-muted)' } };

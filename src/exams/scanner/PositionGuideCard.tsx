import { clamp } from '../engine/layout';
import { suitsLandscape } from './gridShape';
import type { ScanSettings } from './useScanSettings';

/** How to hold the phone over this kind of sheet. */
export function PositionGuideCard({ settings }: { settings: ScanSettings }) {
  const { templateMode, gridConfig, questionCount, optionCount } = settings;
  const columns = clamp(gridConfig.columns || 4, 1, 5);
  const rows = Math.max(1, gridConfig.rowsPerCol || Math.ceil(questionCount / columns));
  const isWide = suitsLandscape(templateMode, { columns, rowsPerCol: rows });
  return (
    <div id="ljk-position-guide-card">
      <p className="font-semibold text-sm">
        {isWide ? 'Contoh Posisi Pas (HP Mendatar / Landscape)' : 'Contoh Posisi Pas (HP Tegak / Portrait)'}
      </p>
      <p className="text-muted text-sm">
        {columns}×{rows} • {questionCount} Soal
      </p>
      <Drawing
        columns={columns}
        rows={Math.min(rows, 6)}
        options={optionCount}
        isOwn={templateMode === 'tavinelo_qr'}
      />
      <ol className="list-decimal space-y-1 pl-5 text-sm">
        <li>
          Pegang HP <b>tegak lurus</b> ±25–35 cm di atas kertas (
          {isWide ? 'miringkan HP mendatar' : 'posisi HP tegak'}).
        </li>
        <li>
          Pastikan seluruh{' '}
          <b>
            {columns} kolom ({questionCount} soal)
          </b>{' '}
          masuk bingkai hijau — kertas tidak terpotong.
        </li>
        <li>
          Arsiran pensil tipis, centang, atau coretan tetap terbaca; hindari bayangan tangan menutupi bulatan.
        </li>
      </ol>
    </div>
  );
}

interface DrawingProps {
  columns: number;
  rows: number;
  options: number;
  isOwn: boolean;
}

const GREEN = '#10b981';
const INK = '#0f172a';
const GREY = '#cbd5e1';

function Drawing({ columns, rows, options, isOwn }: DrawingProps) {
  const width = 176 / columns;
  const step = Math.min(6.4, (width - 10) / Math.max(4, options));
  const column = Array.from({ length: columns }, (_, at) => 22 + at * width);
  return (
    <svg
      viewBox="0 0 220 132"
      role="img"
      aria-label="Contoh posisi kamera HP yang pas"
      className="my-3 w-full max-w-72"
    >
      <rect x="4" y="4" width="212" height="124" rx="10" fill={INK} />
      <rect x="16" y="10" width="188" height="112" rx="4" fill="#fff" />
      {isOwn ? (
        <g fill={INK}>
          <path d="M21 15h9v9h-9zM190 15h9v9h-9zM21 108h9v9h-9zM190 108h9v9h-9zM168 16h16v16h-16z" />
          <path d="M35 17h90v6h-90zM35 26h60v4h-60z" fill={GREY} />
        </g>
      ) : (
        <path d="M26 16h92v5h-92zM26 24h62v4h-62zM136 16h58v14h-58z" fill={GREY} />
      )}
      <rect
        x="20"
        y="36"
        width="180"
        height="74"
        fill={GREEN}
        fillOpacity=".06"
        stroke={GREEN}
        strokeDasharray="4 3"
      />
      <path
        d="M20 46v-10h10M190 36h10v10M200 100v10h-10M30 110h-10v-10"
        fill="none"
        stroke={GREEN}
        strokeWidth="2.4"
      />
      {column.map((x, k) => (
        <g key={x}>
          {k > 0 && <path d={`M${x} 39V107`} stroke={GREY} strokeDasharray="2 2" />}
          {Array.from({ length: rows }, (_, j) => {
            const y = 44 + (j * 60) / rows;
            return (
              <g key={y}>
                <rect x={x + 2} y={y - 1.5} width="4" height="2.6" fill="#94a3b8" />
                {Array.from({ length: options }, (_, o) => {
                  const left = x + 10 + o * step;
                  const isMarked = o === (3 * k + 2 * j + 1) % options;
                  return (
                    <circle
                      key={left}
                      cx={left}
                      cy={y}
                      r="2.1"
                      fill={isMarked ? INK : '#fff'}
                      stroke="#64748b"
                      strokeWidth=".5"
                    />
                  );
                })}
              </g>
            );
          })}
        </g>
      ))}
      <rect x="46" y="113" width="128" height="12" rx="6" fill={GREEN} />
      <text x="110" y="121.5" textAnchor="middle" fontSize="7" fontWeight="700" fill="#fff">
        PAS: Semua {columns} kolom masuk bingkai
      </text>
    </svg>
  );
}

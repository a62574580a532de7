/*
 * Turns the chosen assets into the HTML of a sheet: one style block for the size, then a label for
 * each unit. The size acts through the styles alone; the markup is the same for all three. As the
 * page is joined from strings, names and codes go through escapeHtml.
 */
import { escapeHtml } from '@/core/lib/html';
import { qrSvg } from '@/ui/qrPath';
import { assetLabelPayload } from '../assets/assetCode';
import { copiesOf } from '../assets/assetStock';
import type { LabelledAsset } from './queries';

export type LabelSize = 'kecil' | 'sedang' | 'besar';

/** Pixels on paper: the label's width, its texts and its code. */
const SIZES: Record<LabelSize, { width: number; head: number; name: number; code: number; qr: number }> = {
  kecil: { width: 120, head: 9, name: 11, code: 9, qr: 60 },
  sedang: { width: 160, head: 12, name: 13, code: 11, qr: 100 },
  besar: { width: 234, head: 16, name: 16, code: 13, qr: 150 },
};

/**
 * The frame's extra 10 is 4 of padding and 1 of border on both sides: for kecil 70, which leaves
 * 60 for the code if the width includes the border. break-inside keeps a label from being split
 * between pages.
 */
const styleOf = ({ width, head, name, code, qr }: (typeof SIZES)[LabelSize]) => `<style>
.label { display: inline-block; vertical-align: top; width: ${width}px; margin: 5px; overflow: hidden; border: 2px solid #0f172a; border-radius: 10px; text-align: center; break-inside: avoid; }
.label h1 { margin: 0; padding: 4px 2px; background: #0f172a; color: #fff; font-size: ${head}px; font-weight: 700; letter-spacing: .06em; text-transform: uppercase; }
.label i { display: block; width: ${qr + 10}px; height: ${qr + 10}px; margin: 5px auto 3px; padding: 4px; border: 1px dashed #94a3b8; }
.label b { display: block; padding: 0 6px; font-size: ${name}px; line-height: 1.2; overflow-wrap: anywhere; }
.label code { display: inline-block; margin: 3px 4px 5px; padding: 1px 7px; border-radius: 99px; background: #f1f5f9; font: ${code}px ui-monospace, monospace; overflow-wrap: anywhere; }
</style>`;

/** A label for each unit of each asset, as many in a line as the paper holds. */
export function labelSheet(assets: readonly LabelledAsset[], size: LabelSize): string {
  const labels = assets.flatMap(asset =>
    Array.from({ length: copiesOf(asset) }, (_, i) => {
      // Units count from 1: three copies get 1, 2 and 3. An asset with zero copies yields no
      // label.
      const payload = assetLabelPayload(asset, i + 1);
      // A blank stands in for a missing code, so the line keeps its height.
      return `<div class="label"><h1>INVENTARIS SEKOLAH</h1><i>${qrSvg(payload, { margin: 1 })}</i><b>${escapeHtml(asset.nama_barang)}</b><code>${asset.kode_inventaris ? escapeHtml(payload) : '&nbsp;'}</code></div>`;
    }),
  );
  return styleOf(SIZES[size]) + labels.join('');
}

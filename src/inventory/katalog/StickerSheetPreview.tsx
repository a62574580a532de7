/*
 * Draws a panel that previews one printable label per asset and sends the labels to print. The
 * assets come from a catalogue query, are narrowed to the ticked ones, cut into pages of fifteen
 * and drawn in a paper view, whose element id is what the print helper gets. At first a few pages
 * are drawn; printing brings the rest in before the helper is called.
 */
import { useQuery } from '@tanstack/react-query';
import { Printer, QrCode as QrIcon } from 'lucide-react';
import { type Key, useState } from 'react';
import { flushSync } from 'react-dom';
import { hybridPrintElement } from '@/core/documents/hybridPrint';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { QrCode } from '@/ui/QrCode';
import { stickerPayload } from '../assets/assetCode';
import type { CatalogueAsset } from '../assets/assets';
import { type CatalogueFilter, foundAssets, NO_FILTER } from './catalogue';

interface StickerSheetPreviewProps {
  /** What the catalogue shows. */
  filter: CatalogueFilter;
  /** Of these assets alone, wherever they are, if there are any. */
  ticked: ReadonlySet<Key>;
  user: SessionUser;
  onClose: () => void;
}

/**
 * The paper view and the print call must use the same id, or the helper would be given an element
 * that does not hold the pages.
 */
const SHEET_ID = 'stiker-aset';
/** Five rows of three fill a page. */
const A_PAGE = 15;
/** Pages drawn before printing: a whole school's stickers take seconds. */
const SHOWN = 4;

/** One sticker for each asset, on sheets of labels. */
export function StickerSheetPreview({ filter, ticked, user, onClose }: StickerSheetPreviewProps) {
  // Ticks override the filter: with ticks the query asks for all assets of the school, so that a
  // ticked one hidden by the current filter still gets its sticker.
  const list = useQuery(foundAssets(user.id_sekolah, ticked.size > 0 ? NO_FILTER : filter));
  // Without data yet this is an empty list, which keeps the print button disabled. A ticked id
  // that is not among the assets read simply drops out.
  const selectedAssets = (list.data ?? []).filter(({ id }) => ticked.size === 0 || ticked.has(id));
  // 32 assets give ceil(32 / 15) = 3 pages of 15, 15 and 2. No assets give no pages, so a page has
  // at least one asset, which the key of its sheet relies on.
  const pages = Array.from({ length: Math.ceil(selectedAssets.length / A_PAGE) }, (_, page) =>
    selectedAssets.slice(page * A_PAGE, (page + 1) * A_PAGE),
  );
  const [isPrinting, setPrinting] = useState(false);
  const [isWhole, setWhole] = useState(false);
  const shown = isWhole ? pages : pages.slice(0, SHOWN);

  async function print() {
    // All pages stay from now on: phones read them after the call to print has returned.
    flushSync(() => {
      // flushSync renders before it returns. With an ordinary update the helper could start while
      // just the first four pages are in the document.
      setPrinting(true);
      setWhole(true);
    });
    await hybridPrintElement(SHEET_ID, `Cetak_Label_Aset_${Date.now()}`);
    setPrinting(false);
  }

  return (
    <Panel
      open
      onClose={onClose}
      size="xl"
      title="Pratinjau Cetak Stiker QR"
      note={list.data && `${selectedAssets.length} aset siap dicetak (A4 • 3 kolom)`}
      footer={
        <Button
          variant="primary"
          icon={Printer}
          disabled={selectedAssets.length === 0}
          busy={isPrinting}
          onClick={print}
        >
          Cetak Sekarang
        </Button>
      }
    >
      <AsyncView
        query={{ ...list, data: list.data && selectedAssets }}
        errorTitle="Aset untuk stiker belum bisa dimuat"
        empty={
          <EmptyState
            icon={QrIcon}
            title="Belum Ada Aset untuk Dicetak"
            text="Tambahkan atau pilih minimal satu aset pada Katalog Aset terlebih dahulu."
          />
        }
      >
        {() => (
          <>
            {shown.length < pages.length && (
              <Notice tone="info" className="mb-4">
                Semua {pages.length} halaman ikut dicetak; di sini tampil {SHOWN} yang pertama. Centang aset
                di katalog untuk mencetak sebagian saja.
              </Notice>
            )}
            <PaperView id={SHEET_ID}>
              {shown.map(page => (
                <Sheet key={page[0]!.id}>
                  <div className="grid grid-cols-3 gap-[5mm]">
                    {page.map(asset => (
                      <Sticker key={asset.id} asset={asset} school={user.nama_sekolah} />
                    ))}
                  </div>
                </Sheet>
              ))}
            </PaperView>
          </>
        )}
      </AsyncView>
    </Panel>
  );
}

/**
 * The fixed height keeps A_PAGE true: five rows of 45 mm and four gaps of 5 mm make 245 mm of the
 * 297 mm of an A4 page. Long texts are cut off instead of wrapped, so they cannot stretch a label.
 */
function Sticker({ asset, school }: { asset: CatalogueAsset; school: string }) {
  return (
    <div className="flex h-[45mm] min-w-0 break-inside-avoid flex-col items-center justify-center gap-1 rounded-[3mm] border-2 border-black px-2 text-center">
      <p className="max-w-full truncate font-bold text-[7pt] uppercase">{school || 'NAMA SEKOLAH'}</p>
      <p className="w-full truncate border-black border-y py-0.5 font-semibold text-[8pt]">
        {asset.nama_barang}
      </p>
      <QrCode
        text={stickerPayload(asset)}
        label={`Kode QR ${asset.nama_barang}`}
        level="L"
        margin={1}
        className="size-[24mm]"
      />
      <p className="max-w-full truncate font-mono text-[8pt] tracking-wider">{asset.kode_inventaris}</p>
    </div>
  );
}

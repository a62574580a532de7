/*
 * Lets the user choose an asset and then the amount to lend. An empty value shows the search box;
 * any other value shows the chosen asset with its stock and a number field. The parent owns both
 * value and amount, and "Ganti" returns to the search by sending an empty id. Everything waits for
 * the asset list, since names and stock are looked up in it.
 */
import { useState } from 'react';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Combobox } from '@/ui/Combobox';
import { NumberField } from '@/ui/NumberField';
import { findScannedAsset } from '../assets/assetCode';
import type { LendableAsset } from './lendable';

interface LoanItemFieldProps {
  assets: Loadable<LendableAsset[]>;
  /** The chosen asset's id, or a code that a link names. */
  value: string;
  onChange: (id: string) => void;
  /**
   * Null stands for an amount not filled in.
   */
  jumlah: number | null;
  onJumlah: (jumlah: number | null) => void;
  label?: string;
  placeholder: string;
  /** "Tersedia", before what is left. */
  left: string;
  hint?: (stock: number) => string;
  /**
   * Used twice: when a search finds nothing, and in place of the name when the value fits no asset
   * in the list.
   */
  nothing: string;
}

/** What is to be lent, and how many of it: only what is there is offered. */
export function LoanItemField({ assets, value, onChange, ...rest }: LoanItemFieldProps) {
  const { jumlah, onJumlah, label, placeholder, left, hint, nothing } = rest;
  // True only after a choice made here. A value that was set from outside, as by a link, doesn't
  // pull the focus to the amount.
  const [isPicked, setPicked] = useState(false);
  return (
    <AsyncView
      query={assets}
      errorTitle="Daftar barang belum bisa dimuat"
      loading={<p className="flex min-h-control items-center text-muted text-sm">Memuat data barang...</p>}
    >
      {all => {
        if (!value)
          return (
            <Combobox
              label={label}
              aria-label={label ?? placeholder}
              placeholder={placeholder}
              emptyText={nothing}
              required
              options={all
                .filter(({ stok_tersedia }) => stok_tersedia > 0)
                .map(({ id, nama_barang, kode_inventaris, stok_tersedia, satuan }) => ({
                  value: id,
                  label: nama_barang,
                  words: kode_inventaris,
                  note: [kode_inventaris, `Sisa ${stok_tersedia} ${satuan || 'unit'}`]
                    .filter(Boolean)
                    .join(' • '),
                }))}
              value={null}
              onChange={id => {
                // The box can report an empty choice; passing that on would tell the parent
                // nothing new.
                if (!id) return;
                setPicked(true);
                onChange(id);
              }}
            />
          );
        // The search is over the whole list, not just what is in stock, so an asset named by a
        // link is still shown when none is left.
        const asset = findScannedAsset(value, all);
        // An unknown asset counts as 0. The number field's upper limit is still kept at 1, so that
        // it never falls below the lower limit; the stock shown stays 0, and BuatPeminjamanModal
        // gives loanProblem that 0.
        const stock = asset?.stok_tersedia ?? 0;
        return (
          <div className="space-y-4">
            <div className="flex items-center gap-3 rounded-control border border-accent-line bg-accent-soft py-2 pr-2 pl-3">
              <div className="min-w-0 flex-1 text-sm">
                <p className="break-words font-medium">{asset?.nama_barang ?? nothing}</p>
                <p className="text-muted">
                  {left}: {stock} {asset?.satuan || 'unit'}
                </p>
              </div>
              <Button onClick={() => onChange('')}>Ganti</Button>
            </div>
            <NumberField
              label="Jumlah Pinjam"
              required
              whole
              // The field that was typed into has just gone.
              autoFocus={isPicked}
              min={1}
              max={Math.max(stock, 1)}
              hint={hint?.(stock)}
              value={jumlah}
              onChange={onJumlah}
            />
          </div>
        );
      }}
    </AsyncView>
  );
}

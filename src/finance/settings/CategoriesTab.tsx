/*
 * Edits the list of bills a school charges, as part of a larger settings form. The form belongs to
 * the parent: a change builds a new categories array and passes it to onChange, and nothing is
 * saved here. The one piece of local state remembers the line just added, to put the cursor in it.
 * Warnings below the list come from idleBills, worked out again on each render from the current
 * categories and levels.
 */
import { Plus, ReceiptText, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { randomUuid } from '@/core/lib/uuid';
import { AmountField } from '@/ui/AmountField';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { Notice } from '@/ui/Notice';
import { TextField } from '@/ui/TextField';
import { ToggleChip } from '@/ui/ToggleChip';
import { isMonthlyFee } from '../bills/billLevels';
import { idleBills, toggleLevel } from './levels';
import type { SettingsTabProps } from './PengaturanKeuanganModal';
import type { CategoryForm } from './settingsForm';

/**
 * The value is what the form stores; the label is just for display and can be reworded freely.
 */
const NATURES = [
  { value: 'Wajib', label: '🔴 WAJIB (Radar)' },
  { value: 'Sukarela', label: '🟢 BEBAS (Tabungan)' },
];
/**
 * Shared by the heading and the lines so that they align on wide screens. There are five tracks
 * but four headings, since the last track holds the delete button.
 */
const COLUMNS = 'lg:grid-cols-[minmax(9rem,1fr)_9rem_12.75rem_minmax(16rem,1.9fr)_2.5rem]';

/** What the school charges: a line for each bill. */
export function CategoriesTab({ form, onChange, levels }: SettingsTabProps & { levels: string[] }) {
  const { categories } = form;
  // Replaces one category by a changed copy and leaves the others as the same objects. It starts
  // from the categories of this render, so two calls in one event would each build on the old list
  // and the later would win. Changes that belong together should go into one part.
  const change = (id: string, part: Partial<CategoryForm>) =>
    onChange({ categories: categories.map(each => (each.id === id ? { ...each, ...part } : each)) });
  // Undefined until something is added, so opening the tab moves the cursor into no field.
  const [added, setAdded] = useState<string>();
  const add = () => {
    // The id is made here, before any saving, because the line needs a stable key and a target for
    // change at once. It is also stored in added, so the name field of the new line takes the
    // focus as it mounts.
    const id = randomUuid();
    setAdded(id);
    onChange({
      categories: [
        ...categories,
        { id, nama_tagihan: '', nominal_default: 0, sifat: 'Wajib', target_kelas: ['SEMUA'] },
      ],
    });
  };
  return (
    <>
      <header className="mb-2 flex items-center justify-between gap-3">
        <h3 className="text-base">Daftar Tagihan Aktif</h3>
        <Button size="sm" icon={Plus} onClick={add}>
          Tambah Tagihan
        </Button>
      </header>
      {categories.length === 0 && <EmptyState icon={ReceiptText} title="Belum ada kategori tagihan" />}
      {categories.length > 0 && (
        <p aria-hidden className={`hidden gap-3 text-muted text-xs lg:grid ${COLUMNS}`}>
          {['Nama Tagihan', 'Tarif Default (Rp)', 'Sifat Tagihan', 'Berlaku Untuk:'].map(title => (
            <span key={title}>{title}</span>
          ))}
        </p>
      )}
      <ul className="divide-y divide-line">
        {categories.map(category => {
          // A default amount of 0 is shown as an empty field with its placeholder, and clearing
          // the field stores 0 again, so the form holds a number throughout.
          const { id, nama_tagihan, nominal_default, sifat, target_kelas } = category;
          // 'SEMUA' stands for all classes and overrides whatever else is in the list. The level
          // chips then appear unpressed, although the bill applies to those levels too.
          const isForAll = target_kelas.includes('SEMUA');
          // Chips are the known levels plus any other entries already stored, without duplicates:
          // levels 7 and 8 with a target of 7A give 7, 8 and 7A. Otherwise 7A would apply unseen
          // and could not be switched off. The chip for all classes sets the list to 'SEMUA' and
          // doesn't toggle, so pressing it twice changes nothing. Deleting filters by id, and the
          // key by id keeps the remaining fields attached to their own lines.
          return (
            <li
              key={id}
              className={`grid grid-cols-[1fr_1fr_2.75rem] items-center gap-2 py-3 lg:gap-3 lg:py-1.5 ${COLUMNS}`}
            >
              <TextField
                aria-label="Nama Tagihan"
                autoFocus={id === added}
                placeholder="Contoh: Tabungan / SPP"
                value={nama_tagihan}
                onChange={text => change(id, { nama_tagihan: text })}
                className="max-lg:col-span-2"
              />
              <AmountField
                aria-label={`Tarif Default (Rp) ${nama_tagihan}`}
                placeholder="0"
                value={nominal_default || null}
                onChange={value => change(id, { nominal_default: value ?? 0 })}
                className="max-lg:order-1 [&_input]:text-right [&_input]:tabular-nums"
              />
              <CustomDropdown
                aria-label={`Sifat Tagihan ${nama_tagihan}`}
                options={NATURES}
                value={sifat}
                onChange={value => change(id, { sifat: value })}
                className="max-lg:order-1 max-lg:col-span-2"
              />
              <fieldset className="flex flex-wrap gap-1.5 max-lg:order-1 max-lg:col-span-3">
                <legend className="sr-only">Berlaku Untuk: {nama_tagihan}</legend>
                <ToggleChip pressed={isForAll} onChange={() => change(id, { target_kelas: ['SEMUA'] })}>
                  SEMUA KELAS
                </ToggleChip>
                {/* A list of single classes, from before levels were told apart, stays in sight. */}
                {[...new Set([...levels, ...(isForAll ? [] : target_kelas)])].map(level => (
                  <ToggleChip
                    key={level}
                    pressed={!isForAll && target_kelas.includes(level)}
                    onChange={() => change(id, { target_kelas: toggleLevel(target_kelas, level, levels) })}
                  >
                    Kelas {level}
                  </ToggleChip>
                ))}
              </fieldset>
              <IconButton
                icon={Trash2}
                label={`Hapus ${nama_tagihan || 'tagihan'}`}
                variant="danger"
                onClick={() => onChange({ categories: categories.filter(each => each.id !== id) })}
              />
            </li>
          );
        })}
      </ul>
      {idleBills(categories, levels).map(bill => (
        <Notice key={bill.id} tone="attention" className="mt-2">
          “{bill.nama_tagihan}” tidak akan ditagih: kelas yang sama sudah punya{' '}
          {isMonthlyFee(bill)
            ? 'iuran bulanan, dan SPP atau Syahriyah hanya satu'
            : 'tagihan dengan nama ini'}
          . Beri nama lain.
        </Notice>
      ))}
    </>
  );
}

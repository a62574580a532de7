/*
 * Shows two lists of names, one for income and one for deductions, each with a button to add and
 * one to remove. The lists live in the modal's form: adding or removing builds a new array and
 * passes it up under the list's key, and nothing is stored until the modal saves.
 */
import { Plus, X } from 'lucide-react';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { IconButton } from '@/ui/IconButton';
import { askName } from '../payroll/ComponentFields';
import type { SettingsTabProps } from './PengaturanKeuanganModal';

/**
 * Each `key` must be a field of `SettingsForm` that holds a list of names. `as const` keeps the
 * keys as literal types, without which `form[key]` would not type-check.
 */
const LISTS = [
  {
    key: 'master_pendapatan',
    title: 'Komponen Pendapatan',
    question: { title: 'Tambah Master Pendapatan', placeholder: 'Cth: Tunjangan Wali Kelas' },
    empty: 'Belum ada master pendapatan tambahan',
    note: 'Gaji Pokok dan Honor JTM sudah otomatis tersedia dan tidak perlu ditambahkan di sini.',
  },
  {
    key: 'master_potongan',
    title: 'Komponen Potongan',
    question: { title: 'Tambah Master Potongan', placeholder: 'Cth: Potongan Koperasi' },
    empty: 'Belum ada master potongan tambahan',
    note: 'Potongan Wajib, BPJS, dan Kasbon sudah otomatis tersedia dan tidak perlu ditambahkan di sini.',
  },
] as const;

/** Names of pay components that every tariff is offered. */
export const PayrollTab = ({ form, onChange }: SettingsTabProps) => (
  <div className="grid gap-4 sm:grid-cols-2 sm:items-start">
    {LISTS.map(({ key, title, question, empty, note }) => {
      const names = form[key];
      const add = async () => {
        const name = await askName(question);
        // No name, or one already in the list, changes nothing. Names must be unique because they
        // serve as React keys and removal goes by value: with 'A' twice, removing one would take
        // both. The comparison is exact, so 'a' can stand beside 'A'.
        if (name && !names.includes(name)) onChange({ [key]: [...names, name] });
      };
      return (
        <Card
          key={key}
          title={title}
          actions={
            <Button size="sm" icon={Plus} onClick={() => void add()}>
              Tambah
            </Button>
          }
        >
          {names.length === 0 && <p className="py-3 text-muted text-sm">{empty}</p>}
          <ul className="divide-y divide-line">
            {names.map(name => (
              <li key={name} className="flex items-center justify-between gap-2 text-sm">
                {name}
                <IconButton
                  icon={X}
                  label={`Hapus ${name}`}
                  onClick={() => onChange({ [key]: names.filter(each => each !== name) })}
                />
              </li>
            ))}
          </ul>
          <p className="mt-3 text-muted text-xs">{note}</p>
        </Card>
      );
    })}
  </div>
);

/*
 * Shows a school's recent activity log with a search field above it. The entries are loaded once
 * by a query and filtered in the browser on each render, so typing sends no request and can't find
 * anything older than what was loaded. The action code is made readable by one helper, used for
 * both the badge and the search, which keeps what people see and what they can search for the
 * same.
 */
import { useQuery } from '@tanstack/react-query';
import { History } from 'lucide-react';
import { useState } from 'react';
import { formatMoment } from '@/core/lib/dates';
import { plain } from '@/core/lib/text';
import { AsyncView } from '@/ui/AsyncView';
import { Badge, type Tone } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { SearchField } from '@/ui/SearchField';
import { Table } from '@/ui/Table';
import { auditTrail } from './queries';

/**
 * Tried from top to bottom, and the first match decides: an action with both LOGIN and UPDATE in
 * it is shown as info. The patterns match anywhere in the word but in capitals only, and an action
 * that fits none gets no tone.
 */
const TONES: [RegExp, Tone][] = [
  [/LOGIN/, 'info'],
  [/CREATE|TAMBAH/, 'good'],
  [/UPDATE|EDIT/, 'attention'],
  [/DELETE|HAPUS/, 'trouble'],
];

/**
 * "HAPUS_SISWA" becomes "HAPUS SISWA". A missing action becomes an empty text, so callers need no
 * check of their own.
 */
const spoken = (action: string | null) => action?.replaceAll('_', ' ') ?? '';

/**
 * Doubles as the cell of the action column: the table hands it the entry, from which it takes the
 * action. The capitals are needed for TONES to match.
 */
const Action = ({ action }: { action: string | null }) => {
  const word = spoken(action).toUpperCase();
  return <Badge tone={TONES.find(([pattern]) => pattern.test(word))?.[1]}>{word || '-'}</Badge>;
};

/** The school's last hundred audit entries. */
export function AuditTrailPanel({ idSekolah }: { idSekolah: string }) {
  const entries = useQuery(auditTrail(idSekolah));
  const [search, setSearch] = useState('');
  const text = plain(search);
  return (
    <Card
      flush
      title="Audit Trail (Log Aktivitas)"
      note="Mencatat 100 aktivitas terakhir dalam sistem untuk keamanan dan pantauan operasional."
    >
      <div className="px-4 pb-3 sm:max-w-96 lg:px-5">
        <SearchField value={search} onChange={setSearch} placeholder="Cari aktivitas atau nama..." />
      </div>
      <AsyncView query={entries} errorTitle="Log aktivitas belum bisa dimuat">
        {rows => {
          // An entry stays if one of its four texts contains the search. They are searched one by
          // one, so a phrase running from the name into the action finds nothing. Missing values
          // count as empty, and an empty search keeps all entries.
          const found = rows.filter(({ username, action, entity, details }) =>
            [username, spoken(action), entity, details].some(value =>
              (value ?? '').toLowerCase().includes(text),
            ),
          );
          // Stands for both a search without a hit and a log that has no entries yet.
          if (found.length === 0)
            return <EmptyState icon={History} title="Tidak ada log aktivitas yang ditemukan." />;
          return (
            <Table
              label="Log aktivitas"
              rows={found}
              rowKey={({ id }) => id}
              columns={[
                {
                  key: 'waktu',
                  title: 'Waktu Kejadian',
                  className: 'tabular-nums lg:whitespace-nowrap',
                  cell: ({ created_at }) => formatMoment(new Date(created_at)),
                },
                { key: 'pelaku', title: 'Pelaku (Aktor)', cell: ({ username }) => `@${username ?? '-'}` },
                { key: 'tindakan', title: 'Tindakan', phone: 'side', cell: Action },
                { key: 'entitas', title: 'Modul / Entitas', cell: ({ entity }) => entity },
                {
                  key: 'rincian',
                  title: 'Rincian',
                  className: 'w-full',
                  // Long details are cut after two lines on screen, but the search above still
                  // looks through the full text.
                  cell: ({ details }) => <span className="line-clamp-2">{details}</span>,
                },
              ]}
              card={({ username, entity, details }) => (
                <>
                  <p className="mt-0.5 text-muted text-sm">
                    @{username ?? '-'} · {entity}
                  </p>
                  <p className="mt-0.5 line-clamp-2 text-sm">{details}</p>
                </>
              )}
            />
          );
        }}
      </AsyncView>
    </Card>
  );
}

/*
 * Shows one book of letters a page at a time, with a search field, a refresh button and a button
 * for recording a new letter. The book and the search words come from the parent, the page number
 * is kept here, and the three together form the query whose rows fill the table. The same rows are
 * given a card layout beside the columns. Clicking a row and pressing its options button both lead
 * to `showLetterOptions`.
 */
import { useQuery } from '@tanstack/react-query';
import { Ellipsis, MailOpen, Paperclip, Plus, RotateCw } from 'lucide-react';
import { useState } from 'react';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { Pager } from '@/ui/Pager';
import { SearchField } from '@/ui/SearchField';
import { Table } from '@/ui/Table';
import { letterDay } from './letterNumber';
import { showLetterOptions } from './letterOptions';
import { type Book, KIND_OF_BOOK, type LetterRecord, letterPage, PAGE_SIZE } from './queries';

interface RegisterProps {
  idSekolah: string;
  book: Book;
  /**
   * Owned by the parent: typing goes up through `onSearch` and comes back down as this prop, so
   * the field shows nothing new unless the parent stores it.
   */
  search: string;
  onSearch: (search: string) => void;
  onRegister: () => void;
}

/**
 * `||` and not `??`, so that an empty `tanggal` falls back to the time of entry just as a null one
 * does. Table and card both use it and so show the same day.
 */
const dayOf = ({ tanggal, created_at }: LetterRecord) => letterDay(tanggal || created_at);

/**
 * A long file name is cut to the width of the cell, so the full one is put in `title` for
 * hovering; the clip keeps its size through `shrink-0`.
 */
const Attachment = ({ name }: { name: string }) => (
  <span className="mt-0.5 flex items-center gap-1 text-muted text-xs" title={name}>
    <Paperclip className="size-3.5 shrink-0" />
    <span className="truncate">{name}</span>
  </span>
);

/** One of the two books of letters. */
export function Register({ idSekolah, book, search, onSearch, onRegister }: RegisterProps) {
  // Counts from 1. The pager that changes it appears only when the total exceeds `PAGE_SIZE`: a
  // total of exactly `PAGE_SIZE` fits on one page and shows none.
  const [page, setPage] = useState(1);
  // Built from the current book, search and page at each render, so changing one of them is enough
  // to ask for other rows; no handler has to fetch.
  const letters = useQuery(letterPage(idSekolah, { book, search, page }));
  // Changes only the wording: both books keep the other party in `asal_tujuan`, which is the
  // sender for incoming letters and the addressee for outgoing ones.
  const isIncoming = book === 'masuk';
  const open = (letter: LetterRecord) => showLetterOptions(idSekolah, letter);
  return (
    <div className="min-w-0 space-y-4">
      <div className="flex flex-wrap items-center gap-2">
        <SearchField
          value={search}
          onChange={next => {
            // Both updates fall in one event and are rendered together, so the new words are not
            // asked for with the old page. Staying on page 4 when the new search fills a single
            // page would show an empty list.
            onSearch(next);
            setPage(1);
          }}
          placeholder="Pencarian..."
          className="min-w-40 flex-1 sm:max-w-80"
        />
        <IconButton
          icon={RotateCw}
          label="Segarkan"
          variant="quiet"
          busy={letters.isFetching}
          onClick={() => letters.refetch()}
        />
        <Button variant="primary" icon={Plus} onClick={onRegister} className="max-sm:w-full sm:ml-auto">
          Catat Surat {KIND_OF_BOOK[book]}
        </Button>
      </div>
      <Card flush>
        <AsyncView
          query={letters}
          errorTitle="Gagal Memuat Data"
          isEmpty={({ rows }) => rows.length === 0}
          empty={<EmptyState icon={MailOpen} title={`Belum ada arsip Surat ${KIND_OF_BOOK[book]}.`} />}
        >
          {({ rows }) => (
            <Table
              label={`Surat ${KIND_OF_BOOK[book]}`}
              rows={rows}
              rowKey={({ id }) => id}
              onRowClick={open}
              columns={[
                {
                  key: 'perihal',
                  title: 'Subjek / Perihal',
                  className: 'w-full max-w-0',
                  // The column's `w-full max-w-0` makes it take the space the others leave without
                  // being stretched by its text; that is what gives the clamped subject and the
                  // cut file name a width to work with.
                  cell: ({ perihal, file_name }) => (
                    <>
                      <span className="line-clamp-2 font-medium">{perihal}</span>
                      {file_name && <Attachment name={file_name} />}
                    </>
                  ),
                },
                {
                  key: 'asal',
                  title: isIncoming ? 'Instansi / Pengirim' : 'Tujuan / Instansi',
                  className: 'min-w-44',
                  cell: ({ asal_tujuan }) => asal_tujuan,
                },
                {
                  key: 'nomor',
                  title: 'Nomor & Tanggal',
                  className: 'tabular-nums lg:whitespace-nowrap',
                  // The day sits as a block under the number, so the two share a column; on large
                  // screens neither wraps.
                  cell: letter => (
                    <>
                      {letter.nomor_surat}
                      <span className="block text-muted text-xs">{dayOf(letter)}</span>
                    </>
                  ),
                },
                {
                  key: 'opsi',
                  title: 'Opsi',
                  phone: 'side',
                  cell: letter => (
                    <IconButton icon={Ellipsis} label="Opsi surat" onClick={() => open(letter)} />
                  ),
                },
              ]}
              card={letter => (
                <>
                  <p className="mt-0.5 text-sm">
                    {isIncoming ? 'Dari:' : 'Ke:'} {letter.asal_tujuan}
                  </p>
                  <p className="mt-1.5 flex flex-wrap items-center gap-2 text-muted text-xs tabular-nums">
                    <Badge>{letter.nomor_surat}</Badge>
                    {dayOf(letter)}
                  </p>
                </>
              )}
            />
          )}
        </AsyncView>
      </Card>
      {(letters.data?.total ?? 0) > PAGE_SIZE && (
        <Pager page={page} pageSize={PAGE_SIZE} total={letters.data!.total} onChange={setPage} />
      )}
    </div>
  );
}

/*
 * Draws one long page of interface pieces over fixed sample data, showing them in several states
 * at once. Each section is a component that keeps its own state, hands values and setters down to
 * the pieces and gets changes back through callbacks. Some sections copy state into output
 * elements with a test id, where a test can read what a callback delivered. The sections share no
 * changing state, just the constant lists at the top, and the last statement mounts them in order
 * inside one router.
 */
import '@/ui/theme.css';
import { GraduationCap, Pencil, Printer, Trash2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { AmountField } from '@/ui/AmountField';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Combobox } from '@/ui/Combobox';
import { Disclosure } from '@/ui/Disclosure';
import { Facts } from '@/ui/Facts';
import { Figures } from '@/ui/Figures';
import { Finder } from '@/ui/Finder';
import { FormSection } from '@/ui/FormSection';
import { ListDetail } from '@/ui/ListDetail';
import { NumberField } from '@/ui/NumberField';
import { Panel } from '@/ui/Panel';
import { Person } from '@/ui/Person';
import { PickTiles } from '@/ui/PickTiles';
import { RowActions } from '@/ui/RowActions';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { Slider } from '@/ui/Slider';
import { SplitBar } from '@/ui/SplitBar';
import { StatusButtons } from '@/ui/StatusButtons';
import { SuggestField } from '@/ui/SuggestField';
import { TextField } from '@/ui/TextField';
import { Timeline } from '@/ui/Timeline';
import { ToggleChip, ToggleChips } from '@/ui/ToggleChip';

/**
 * The position in this list decides how Till draws a month, so adding or moving one changes which
 * tiles are paid, part paid or later.
 */
const MONTHS = ['Juli', 'Agustus', 'September', 'Oktober', 'November', 'Desember'];
/**
 * The names double as React keys and as the chosen value in Search and Chooser, so they must stay
 * distinct. The third is long enough to show how a row copes with little room.
 */
const NAMES = ['Aisyah Putri Ramadhani', 'Budi Santoso', 'Muhammad Rizky Firmansyah Nur Hidayatullah'];
/**
 * People passes this one list to RowActions twice, once with labels and once without. The handlers
 * do nothing, so a click leaves the page as it was.
 */
const ACTIONS = [
  { label: 'Ubah', icon: Pencil, onClick: () => undefined },
  { label: 'Cetak', icon: Printer, onClick: () => undefined },
  { label: 'Hapus', icon: Trash2, danger: true, onClick: () => undefined },
];

/**
 * Figures appears here in three uses: plain counts with tones, amounts given as finished text, and
 * a row that can be selected because it gets both selected and onSelect.
 */
function Numbers() {
  // The value is a key of the third row of figures, where keys are the lowercased labels: 'Rusak'
  // at index 2 gets the key 'rusak' and the value 2 * 3 = 6. Null stands for no selection.
  const [filter, setFilter] = useState<string | null>('rusak');
  return (
    <>
      <Figures
        label="Hari ini"
        figures={[
          { key: 'hadir', label: 'Hadir', value: 1432 },
          { key: 'telat', label: 'Terlambat', value: 12, tone: 'attention' },
          { key: 'alpha', label: 'Tanpa kabar', value: 3, tone: 'trouble' },
        ]}
      />
      <Figures
        label="Kas"
        amounts
        figures={[
          { key: 'masuk', label: 'Masuk Hari Ini', value: 'Rp 6.450.000' },
          { key: 'keluar', label: 'Keluar', value: 'Rp 1.250.000' },
          { key: 'saldo', label: 'Saldo', value: 'Rp 84.300.000', note: 'semua dompet' },
        ]}
      />
      <Figures
        label="Laporan kerusakan"
        selected={filter}
        onSelect={setFilter}
        figures={['Menunggu', 'Diproses', 'Rusak', 'Selesai'].map((label, at) => ({
          key: label.toLowerCase(),
          label,
          value: at * 3,
        }))}
      />
      <SplitBar
        label="Kehadiran"
        shares={[
          { label: 'Hadir', value: 28, tone: 'good' },
          { label: 'Sakit', value: 2, tone: 'care' },
          { label: 'Alpha', value: 1, tone: 'trouble' },
        ]}
      />
    </>
  );
}

function People() {
  // Holds the value of one of the StatusButtons options, H, T, S or A, not the longer name beside
  // it.
  const [status, setStatus] = useState('H');
  // The index gives each row a different mix. Row 0 has a lead of 1 and a side of 0, a number that
  // a plain truth test would drop; row 1 has the badge and the labelled actions; row 2 has
  // neither, just the long name and a side of 10.
  return (
    <Card title="Siswa" flush>
      {NAMES.map((name, at) => (
        <div key={name} className="border-line border-t">
          <Person
            name={name}
            lead={at === 0 ? 1 : undefined}
            note={`X-${at + 1} · 1023${at}`}
            side={at * 5}
            onClick={() => undefined}
            className="px-4 py-2"
          >
            {at === 1 && <Badge tone="attention">Izin keluar</Badge>}
          </Person>
          {at === 1 && <RowActions labelled actions={ACTIONS} />}
        </div>
      ))}
      <div className="flex items-center justify-between border-line border-t px-4 py-2">
        <RowActions actions={ACTIONS} />
        <StatusButtons
          label="Budi Santoso"
          value={status}
          onChange={setStatus}
          className="w-52"
          options={[
            { value: 'H', label: 'H', name: 'Hadir', tone: 'good' },
            { value: 'T', label: 'T', name: 'Terlambat', tone: 'attention' },
            { value: 'S', label: 'S', name: 'Sakit', tone: 'care' },
            { value: 'A', label: 'A', name: 'Alpha', tone: 'trouble' },
          ]}
        />
      </div>
    </Card>
  );
}

/**
 * Picking and paying are separate states: onGoOn opens the panel over the current picks, and
 * closing it leaves them picked.
 */
function Till() {
  const [picked, setPicked] = useState<ReadonlySet<string>>(new Set());
  const [isPaying, setPaying] = useState(false);
  const pick = (key: string, isPicked: boolean) => {
    // React compares state by identity, so a changed copy is needed: adding to the old set and
    // passing it back would not draw the page again.
    const next = new Set(picked);
    // Adding a key twice or deleting an absent one changes nothing. A set keeps insertion order,
    // so the output lists months as they were picked, and a month dropped and picked again moves
    // to the end.
    if (isPicked) next.add(key);
    else next.delete(key);
    setPicked(next);
  };
  // By index, Juli and Agustus are done, September is partly paid at 0.4, Oktober is plain, and
  // November and Desember are later. The output joins the keys with a bare comma, while the panel
  // adds a space, so a test has to expect different text in each.
  return (
    <>
      <PickTiles
        label="SPP Bulanan"
        tiles={MONTHS.map((label, at) => ({
          key: label,
          label,
          value: 'Rp 150.000',
          done: at < 2,
          later: at > 3,
          part: at === 2 ? 0.4 : 0,
        }))}
        picked={picked}
        onPick={pick}
        onGoOn={() => setPaying(true)}
        className="grid-cols-2 sm:grid-cols-6"
      />
      <output data-testid="picked">{[...picked].join()}</output>
      <Panel
        open={isPaying}
        onClose={() => setPaying(false)}
        title="Kasir Pembayaran"
        size="full"
        closesByButton
      >
        {[...picked].join(', ')}
      </Panel>
    </>
  );
}

function Search() {
  const [isOpen, setOpen] = useState(false);
  const [chosen, setChosen] = useState('');
  // Finder gets its results from this promise. Matching ignores case and looks anywhere in the
  // name: "ri" finds Aisyah Putri and Muhammad Rizky but not Budi Santoso, and an empty text
  // matches all three.
  async function find(text: string) {
    // The wait of 400 ms stands in for a slow search, so the time between typing and results can
    // be seen.
    await new Promise(resolve => setTimeout(resolve, 400));
    const hits = NAMES.filter(name => name.toLowerCase().includes(text.toLowerCase())).map(name => ({
      key: name,
      title: name,
      note: 'X-1 · 10234',
      icon: GraduationCap,
      // Choosing writes the name into the output and does nothing to isOpen; that changes through
      // the onClose given to Finder.
      onChoose: () => setChosen(name),
    }));
    // A search without a match still returns the group, with an empty hits list, rather than an
    // empty array.
    return [{ label: 'Siswa', hits }];
  }
  return (
    <>
      <Button onClick={() => setOpen(true)}>Cari Siswa</Button>
      <output data-testid="chosen">{chosen}</output>
      <Finder open={isOpen} onClose={() => setOpen(false)} placeholder="Nama atau NIS" find={find} />
    </>
  );
}

/** A page that live data draws again all the time, with a new list of the same rooms. */
function LiveRooms() {
  // The count exists to force a new draw. It also lands in data-drawn, so a test can tell that
  // draws go on. Because the state lives here, the timer does not redraw the rest of the form.
  const [drawn, setDrawn] = useState(0);
  const [room, setRoom] = useState<string | null>('Lab IPA');
  useEffect(() => {
    // The effect runs once and would keep seeing the first count, so the updater form is needed:
    // setDrawn(drawn + 1) would stay at 1. At 50 ms this makes about twenty draws a second.
    const timer = setInterval(() => setDrawn(count => count + 1), 50);
    // Without this the timer would go on after the component is gone.
    return () => clearInterval(timer);
  }, []);
  // The options array is built anew in each draw, with equal content but another identity, so a
  // Combobox that reset itself on a new array would lose what the user is typing. A null from it
  // is ignored, which keeps the last room.
  return (
    <div data-drawn={drawn}>
      <Combobox
        label="Tempat Ujian"
        options={['Lab Komputer', 'Lab IPA', 'Aula'].map(value => ({ value, label: value }))}
        value={room}
        onChange={next => next && setRoom(next)}
      />
    </div>
  );
}

/**
 * A small form with a submit of its own. The teacher may be null, and Ruang Guru is disabled as
 * long as that is so. Among the options, 'Ani' is also the beginning of 'Anita', which stands
 * before it.
 */
function Teacher() {
  const [name, setName] = useState<string | null>('Rina Marlina');
  const [post, setPost] = useState('');
  const [saved, setSaved] = useState('');
  return (
    <form
      onSubmit={event => {
        // Otherwise the browser would send the form and load the page again, losing all state.
        event.preventDefault();
        // The output is a copy taken at submit, so later changes to the teacher do not show until
        // the next one. A cleared choice is saved as 'Belum dipilih'.
        setSaved(name ?? 'Belum dipilih');
      }}
    >
      <Combobox
        label="Guru Pengajar"
        options={['Anita', 'Ani', 'Budi Santoso', 'Rina Marlina']}
        value={name}
        onChange={setName}
      />
      <TextField label="Ruang Guru" disabled={!name} />
      <SuggestField label="Tugas" options={['Wali Kelas', 'Piket']} value={post} onChange={setPost} />
      <Button type="submit">Simpan Guru</Button>
      <output data-testid="saved">{saved}</output>
    </form>
  );
}

function Forms() {
  const [room, setRoom] = useState('');
  const [days, setDays] = useState<string[]>(['Senin']);
  const [isOn, setOn] = useState(false);
  const [size, setSize] = useState(40);
  // Typed text passes through a filter before it is stored: characters outside letters, digits and
  // underscore go, and the rest becomes upper case, so "siti-r 1" is kept as "SITIR1".
  const [code, setCode] = useState('SITIRAHMA');
  // Null is the empty field, kept apart from zero. The bounds of 1 and 50 are handed to
  // NumberField; nothing here checks them again.
  const [count, setCount] = useState<number | null>(1);
  const [price, setPrice] = useState<number | null>(350_000);
  return (
    <Card>
      <FormSection title="Barang">
        <NumberField label="Jumlah" min={1} max={50} value={count} onChange={setCount} />
        <AmountField label="Harga" value={price} onChange={setPrice} />
        <TextField
          label="Kode"
          value={code}
          onChange={text => setCode(text.replace(/\W/g, '').toUpperCase())}
        />
      </FormSection>
      <FormSection title="Lokasi" note="Di mana barang ini berada">
        <SuggestField
          label="Ruang"
          value={room}
          onChange={setRoom}
          options={['Lab Komputer', 'Lab IPA', 'Perpustakaan']}
        />
        <LiveRooms />
        <Teacher />
        <TextField label="Keterangan" value="" onChange={() => undefined} />
        <ToggleChips label="Hari" options={['Senin', 'Selasa', 'Rabu']} value={days} onChange={setDays} />
        <Slider label="Ukuran" value={size} onChange={setSize} figure={`${size}%`} />
        <div>
          <ToggleChip pressed={isOn} onChange={setOn}>
            Auto-Nilai
          </ToggleChip>
        </div>
      </FormSection>
      <FormSection title="Riwayat" columns={1}>
        <Timeline
          label="Riwayat"
          entries={[
            {
              key: 1,
              time: '07.12',
              title: 'Terlambat 12 menit',
              detail: 'Hujan',
              side: '+5',
              tone: 'attention',
            },
            { key: 2, time: 'Kemarin', title: 'Juara lomba pidato', side: '-10', tone: 'good' },
            { key: 3, time: '4 Januari 2027', title: 'Masuk kelas X-2' },
          ]}
        />
      </FormSection>
    </Card>
  );
}

function Chooser() {
  // One value drives the whole view: the title, the detail and, through null, the state in which
  // nothing is chosen. Closing sets it back to null, which removes the detail card too.
  const [name, setName] = useState<string | null>(null);
  return (
    <ListDetail
      title={name}
      onClose={() => setName(null)}
      placeholder={<Card>Pilih siswa di sebelah kiri.</Card>}
      list={
        <Card flush>
          {NAMES.map(item => (
            <Person key={item} name={item} onClick={() => setName(item)} className="px-4 py-2" />
          ))}
        </Card>
      }
      detail={
        name && (
          <Card title={name}>
            <Facts
              facts={[
                ['Kelas', 'X-2'],
                ['NIS', '10234'],
                ['Telepon', ''],
              ]}
            />
            <Facts
              layout="grid"
              facts={[
                ['Tempat lahir', 'Bandung'],
                ['Agama', 'Islam'],
              ]}
            />
          </Card>
        )
      }
    />
  );
}

// The role chips have a fixed pressed value, so clicking one does not move the choice from Guru.
// They are there to fill the strip.
createRoot(document.getElementById('root')!).render(
  <BrowserRouter>
    <main className="mx-auto max-w-5xl space-y-6 p-4">
      <Numbers />
      <People />
      <Till />
      <Search />
      <ScrollStrip label="Peran">
        {['Wali Kelas', 'Guru', 'Kepala Sekolah', 'Bendahara', 'Sarpras', 'BK'].map(role => (
          <ToggleChip key={role} pressed={role === 'Guru'} onChange={() => undefined}>
            {role}
          </ToggleChip>
        ))}
      </ScrollStrip>
      <Forms />
      <Disclosure title="Pengaturan lanjutan" note="Jarang diperlukan" side={<Badge>3</Badge>}>
        Isi yang dilipat.
      </Disclosure>
      <Chooser />
    </main>
  </BrowserRouter>,
);

/*
 * Shows a panel with two views: an explanation of the current paradigm, and for administrators a
 * choice between the two. The outer component only gives the panel a key made of isOpen and
 * currentMode, and the inner one holds the state, which a change of key throws away. A choice
 * stays local until the apply button hands it to onSelect. The panel stores nothing itself, so the
 * parent has to pass the new currentMode back, and that brings the explanation of the new
 * paradigm.
 */
import { type ReactNode, useState } from 'react';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { SegmentedControl } from '@/ui/SegmentedControl';
import type { Paradigm } from './paradigm';

/**
 * isAdmin decides whether the ways to the choice are drawn. onSelect gets the chosen mode and
 * onClose isn't called with it, so closing after a choice is up to the parent.
 */
interface ParadigmaTatibModalProps {
  isOpen: boolean;
  currentMode: Paradigm;
  isAdmin: boolean;
  onSelect: (mode: Paradigm) => void;
  onClose: () => void;
}

/**
 * Title, badge and note of the explanation, by the current mode. The view with the choice brings a
 * head of its own.
 */
const HEADS: Record<Paradigm, { title: string; badge: string; note: string }> = {
  sra: {
    title: 'Dispo (Disiplin Positif)',
    badge: 'Sistem Ramah Anak (SRA/MRA)',
    note: 'Pembentukan karakter melalui keteladanan, apresiasi perbuatan baik, dan restitusi, tanpa kekerasan fisik maupun verbal.',
  },
  konvensional: {
    title: 'Tata Tertib Konvensional',
    badge: 'Model Poin Klasik',
    note: 'Pencatatan kedisiplinan klasik dengan akumulasi poin pelanggaran dan ambang Surat Peringatan (SP).',
  },
};

/**
 * as const keeps the values as the literals "detail" and "select", which the type of the view
 * state needs.
 */
const VIEWS = [
  { value: 'detail', label: 'Keterangan Detail' },
  { value: 'select', label: 'Ganti Mode' },
] as const;

/**
 * The raw texts of the choice. The values have to be those of Paradigm, since the chosen one goes
 * to onSelect; parts are short labels that become badges.
 */
const CHOICES = [
  {
    value: 'konvensional',
    label: 'Sistem Poin Konvensional · Klasik',
    text: 'Akumulasi poin sanksi, pelaporan pelanggaran standar, serta batas skor sanksi dan SP.',
    parts: ['⏰ Lapor Keterlambatan', '⚠️ Catatan Pelanggaran', '📊 Peringkat Poin Tertinggi'],
  },
  {
    value: 'sra',
    label: 'Dispo (Disiplin Positif) - SRA / MRA · Direkomendasikan',
    text: 'Pendekatan edukatif ramah anak: apresiasi karakter baik, restitusi dan konsekuensi logis, serta pembinaan humanis tanpa kekerasan.',
    parts: [
      'Apresiasi (+Poin)',
      'Restitusi (-Poin)',
      '⏰ Keterlambatan',
      '🛡️ Pembinaan',
      '🏆 Podium Siswa Teladan',
    ],
  },
] as const;

/**
 * Built once when the module loads, as nothing in it depends on props. The rest pattern keeps
 * value and label, while text and parts are merged into one node. Each part serves as its own key,
 * so a label mustn't occur twice within one choice.
 */
const CHOICE_TILES = CHOICES.map(({ text, parts, ...choice }) => ({
  ...choice,
  text: (
    <>
      {text}
      <span className="mt-2 flex flex-wrap gap-1.5">
        {parts.map(part => (
          <Badge key={part}>{part}</Badge>
        ))}
      </span>
    </>
  ),
}));

/** Explains the school's paradigm to everybody, and lets administrators choose the other one. */
export function ParadigmaTatibModal(props: ParadigmaTatibModalProps) {
  // Every opening, and every change of the paradigm, begins with its explanation.
  return <ParadigmPanel key={`${props.isOpen} ${props.currentMode}`} {...props} />;
}

/**
 * Relies on the key set above for its fresh start. Opening turns "false sra" into "true sra", and
 * applying the other mode turns that into "true konvensional" once the parent passes it: both
 * mount the panel anew, on the explanation. Without the key, the view and the choice of the last
 * time would still be there.
 */
function ParadigmPanel({ isOpen, currentMode, isAdmin, onSelect, onClose }: ParadigmaTatibModalProps) {
  const [view, setView] = useState<'detail' | 'select'>('detail');
  // Takes currentMode only on mounting, which is enough because a new mode means a new mount.
  // Going back to the explanation doesn't reset it, so a choice that wasn't applied is still
  // marked on return.
  const [chosen, setChosen] = useState(currentMode);
  const isSelecting = view === 'select';
  // Active only while the panel is open on the choice: going back then leads to the explanation.
  useCustomBack(() => setView('detail'), isOpen && isSelecting);
  // The head follows the view first and the paradigm second: while choosing, it is the same for
  // both modes.
  const head = isSelecting
    ? {
        title: 'Pilih Paradigma Kedisiplinan',
        badge: 'Pengaturan Paradigma',
        note: 'Pilih model yang sesuai dengan kebijakan sekolah. Formulir, kartu statistik, dan peringkat akan menyesuaikan secara otomatis.',
      }
    : HEADS[currentMode];
  // The label of the apply button follows the tile that is marked, not the current mode. The
  // button works for the current mode too, so onSelect can be called without a change. On the
  // explanation, only an administrator gets the button that leads to the choice.
  const footer = isSelecting ? (
    <>
      <Button onClick={() => setView('detail')}>Kembali</Button>
      <Button variant="primary" onClick={() => onSelect(chosen)}>
        {chosen === 'sra' ? 'Terapkan Dispo (Disiplin Positif)' : 'Terapkan Model Konvensional'}
      </Button>
    </>
  ) : (
    <>
      {isAdmin && <Button onClick={() => setView('select')}>Ganti Paradigma</Button>}
      <Button variant="primary" onClick={onClose}>
        Tutup Keterangan
      </Button>
    </>
  );
  // The switch for administrators changes the same view state as the buttons of the footer.
  // Without isAdmin neither is drawn, so the view stays on the explanation, and the notice says
  // who sets the paradigm. The tiles are forced into one column at sm and above by the important
  // class.
  return (
    <Panel open={isOpen} onClose={onClose} title={head.title} note={head.note} footer={footer}>
      <div className="space-y-4 text-sm">
        <Badge tone="accent">{head.badge}</Badge>
        {isAdmin && (
          <div className="flex flex-wrap items-center gap-3">
            <span className="text-muted">Menu Admin:</span>
            <SegmentedControl label="Menu Admin" options={VIEWS} value={view} onChange={setView} />
          </div>
        )}
        {isSelecting ? (
          <>
            <ChoiceTiles
              label="Paradigma"
              options={CHOICE_TILES}
              value={chosen}
              onChange={setChosen}
              className="sm:grid-cols-1!"
            />
            <p className="text-muted">
              💡 Sebagai <b>Admin</b>, Anda dapat mereset atau mengganti paradigma ini kapan saja.
            </p>
          </>
        ) : (
          <>
            {currentMode === 'sra' ? <PositiveDiscipline /> : <PointSystem />}
            <Notice>
              {isAdmin
                ? 'Sebagai Admin, Anda dapat mengganti paradigma sekolah melalui tombol di bawah.'
                : 'Paradigma kedisiplinan diatur oleh Admin Sekolah.'}
            </Notice>
          </>
        )}
      </div>
    </Panel>
  );
}

/**
 * A titled grid of names with their texts, used by both explanations. The name is the key, so it
 * has to be unique within one list.
 */
function Points({ title, points }: { title: string; points: [name: string, text: ReactNode][] }) {
  return (
    <section>
      <h3 className="font-semibold">{title}</h3>
      <dl className="mt-2 grid gap-3 sm:grid-cols-2">
        {points.map(([name, text]) => (
          <div key={name} className="rounded-card border border-line p-3">
            <dt className="font-medium">{name}</dt>
            <dd className="mt-0.5 text-muted">{text}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

/**
 * The explanation for sra: its philosophy, the pillars and a guide for the team on duty. It is
 * fixed text and takes no props.
 */
function PositiveDiscipline() {
  return (
    <>
      <section className="rounded-card bg-accent-soft p-4">
        <h3 className="font-semibold">Filosofi Disiplin Positif (Dispo)</h3>
        <p className="mt-1">
          Disiplin positif mengikuti pedoman <b>Sekolah & Madrasah Ramah Anak (SRA/MRA)</b>. Tujuannya bukan
          efek jera melalui rasa takut atau malu, melainkan menumbuhkan <b>kesadaran internal</b>, memulihkan
          hubungan, dan meneladankan perilaku positif.
        </p>
      </section>
      <Points
        title="4 Pilar Penerapan di TaviNelo:"
        points={[
          [
            'Apresiasi Karakter (+Poin)',
            'Kebaikan, kejujuran, dan prestasi dihargai; peringkat menampilkan "Podium Siswa Teladan".',
          ],
          [
            'Restitusi & Tanggung Jawab',
            'Siswa yang keliru merancang cara nyata untuk memperbaikinya, dan poin pembinaannya berkurang.',
          ],
          [
            'Pembinaan Humanis',
            'Dialog bersama guru BK dan wali kelas yang menjaga privasi siswa, tanpa label negatif atau perundungan.',
          ],
          [
            'Presensi Positif Gerbang',
            'Tim piket menyambut siswa dengan hangat di gerbang untuk membangun ketepatan waktu.',
          ],
        ]}
      />
      <section>
        <h3 className="font-semibold">🛠️ Panduan Operasional Tim Tatib & Piket:</h3>
        <ul className="mt-2 list-disc space-y-1 pl-5 text-muted">
          <li>
            <b className="text-ink">Scan Gerbang:</b> pencatatan cepat ketepatan waktu pagi hari.
          </li>
          <li>
            <b className="text-ink">Scan Kasus:</b> mengenali siswa dari barcode kartunya saat mencatat
            apresiasi, restitusi, atau pembinaan.
          </li>
          <li>
            <b className="text-ink">Master Dispo:</b> mengunduh dan memelihara daftar butir melalui Excel
            multi-sheet.
          </li>
        </ul>
      </section>
    </>
  );
}

/**
 * The explanation for konvensional, built like the other one but without a guide. It names no
 * threshold in points, so it holds whatever rules a school has set.
 */
function PointSystem() {
  return (
    <>
      <section className="rounded-card bg-accent-soft p-4">
        <h3 className="font-semibold">Sistem Poin Tata Tertib Konvensional</h3>
        <p className="mt-1">
          Setiap pelanggaran menambah poin sanksi siswa. Pada jumlah tertentu dimulai pembinaan bertingkat dan
          Surat Peringatan (SP).
        </p>
      </section>
      <Points
        title="Komponen Sistem:"
        points={[
          [
            '⚠️ Kategori Pelanggaran Bertingkat',
            'Pelanggaran ringan, sedang, dan berat, masing-masing dengan bobot poinnya.',
          ],
          [
            '📊 Leaderboard Poin Sanksi',
            'Siswa dengan poin tertinggi, untuk tindak lanjut BK dan tim kedisiplinan.',
          ],
          [
            '📑 Pemanggilan Orang Tua & SP',
            'Ambang poin memulai pemanggilan resmi orang tua serta SP 1, SP 2, dan SP 3.',
          ],
        ]}
      />
    </>
  );
}

/*
 * Shows a panel in which staff pick a grouping, a grade or phase, a semester and a subject, and
 * then write or import that subject's objectives. Those choices form a place, and place and
 * subject together make the key under which an entry lies in the bank. The bank and the mode
 * belong to the parent; changes go through useTpBank. Typed but unsaved text is tracked here,
 * because it decides which subject stays open and what the handlers wrapped in replacing would
 * discard.
 */
import { useQuery } from '@tanstack/react-query';
import { FileUp } from 'lucide-react';
import { useState } from 'react';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { uniqueSorted } from '@/core/lib/text';
import { homeroomClass, type SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { ListDetail } from '@/ui/ListDetail';
import { Panel } from '@/ui/Panel';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { useReplacing } from '@/ui/unsaved';
import { useIsDesktop } from '@/ui/useMediaQuery';
import type { CustomTpConfig } from '../rules/deskripsiRapor';
import {
  detectJenjang,
  faseOfTingkat,
  getTingkatKelas,
  normalizeSemesterKey,
  type TpMode,
} from '../shared/jenjangRaporUtils';
import { TpEditor } from './TpEditor';
import { TpImport } from './TpImport';
import { TpScopeChips } from './TpScopeChips';
import { TpSubjectList } from './TpSubjectList';
import type { SemesterKey } from './tpBank';
import {
  offeredScopes,
  scopeLabel,
  semesterLabel,
  type TpPlace,
  tpAccessScope,
  tpKey,
  tpSubjects,
} from './tpScope';
import { useTpBank } from './useTpBank';

const MODES = [
  { value: 'fase', label: 'Per Fase (A–F)' },
  { value: 'tingkat', label: 'Per Tingkat Kelas' },
] as const;

const SEMESTERS = [
  { value: 'ganjil', label: 'Semester Ganjil' },
  { value: 'genap', label: 'Semester Genap' },
] as const;

interface EraportTpModalProps {
  isOpen: boolean;
  onClose: () => void;
  user: SessionUser;
  /**
   * May be empty: the level is then taken from the first allowed class, and subjects are asked for
   * without a class.
   */
  selectedKelas: string;
  selectedSemester: string;
  availableMapel: readonly string[];
  bank: CustomTpConfig;
  mode: TpMode;
  /** May write for all classes, and choose how objectives are sorted. */
  canManageMode: boolean;
  allowedClasses: readonly string[];
  /**
   * Not called here: this and onModeChange are handed to useTpBank with the rest of the props.
   */
  onSave: (bank: CustomTpConfig) => void;
  onModeChange: (mode: TpMode) => void;
}

/** The learning objectives from which report cards describe what a student has achieved. */
export function EraportTpModal(props: EraportTpModalProps) {
  const { isOpen, onClose, user, selectedKelas, availableMapel, allowedClasses } = props;
  const { bank, mode, canManageMode } = props;
  const { id_sekolah: idSekolah } = user;
  const jenjang = detectJenjang(selectedKelas || allowedClasses[0], user.nama_sekolah, idSekolah);
  // When this yields a scope, its first grade and phase are the starting point and a badge names
  // the limit. Without one, the start comes from the selected class.
  const access = tpAccessScope(
    canManageMode,
    [...allowedClasses, selectedKelas, homeroomClass(user)],
    jenjang,
  );

  // The starting values are read on the first render only. If selectedKelas or selectedSemester
  // changes while the panel stays mounted, the choices made here remain.
  const [tingkat, setTingkat] = useState(
    () => access?.tingkats[0] ?? getTingkatKelas(selectedKelas, jenjang),
  );
  // Must come after the grade, which it falls back on: grade 8 starts in phase D. From then on the
  // two move separately, and the mode tells which one counts.
  const [fase, setFase] = useState(() => access?.fases[0] ?? faseOfTingkat(tingkat));
  const [semester, setSemester] = useState<SemesterKey>(() => normalizeSemesterKey(props.selectedSemester));
  const [showsAll, setShowsAll] = useState(false);
  const [search, setSearch] = useState('');
  const [chosen, setChosen] = useState<string | null>(null);
  const [isImporting, setImporting] = useState(false);
  const { isSaving, saveTpEntries, saveTpMode } = useTpBank({ ...props, idSekolah });
  // Whatever would take the open editor away or point it at another entry goes through replacing;
  // a new control of that kind needs it too. Searching and widening the scope do without, since
  // they leave the editor where it is.
  const { isEdited, setEdited, replacing } = useReplacing();
  const isDesktop = useIsDesktop();
  const place: TpPlace = { mode, fase, tingkat, semester };
  const offered = offeredScopes(access, jenjang, showsAll);

  // The class is part of the key, so each class has its own cached list. Until the answer is
  // there, the list shows just the subjects passed in as props.
  const school = useQuery({
    queryKey: ['eraport_mapel', idSekolah, selectedKelas],
    queryFn: async () => {
      // An empty class spreads to nothing, so the parameter is left out rather than sent as an
      // empty string.
      const subjects = supabase.rpc(
        'mapel_kelas',
        { p_id_sekolah: idSekolah, ...(selectedKelas && { p_kelas: selectedKelas }) },
        READING,
      );
      return uniqueSorted(rowsOf(await supabaseFetchAll(subjects)).map(({ mapel }) => mapel));
    },
  });
  const subjects = tpSubjects([...availableMapel, ...(school.data ?? [])]);
  const text = search.toLowerCase();
  // The line break between name and group keeps a search from matching across the end of one and
  // the start of the other.
  const found = subjects.filter(({ mapel, group }) => `${mapel}\n${group}`.toLowerCase().includes(text));
  // On phones the list comes first.
  const first = found.find(({ mapel }) => mapel === 'Matematika') ?? found[0];
  // A search leaves the subject alone that is being written for.
  const subject =
    isEdited || found.some(({ mapel }) => mapel === chosen)
      ? chosen
      : isDesktop
        ? (first?.mapel ?? null)
        : null;

  // The import is shown in preference to a subject, so it has to be closed for the chosen one to
  // appear.
  const choose = replacing((mapel: string) => {
    setImporting(false);
    setChosen(mapel);
  });
  const savedText = (mapel: string) =>
    `Deskripsi rapor otomatis untuk ${mapel} (${scopeLabel(place)}, Semester ${semesterLabel(place)}) sudah diperbarui.`;

  // The import comes first, then the editor; null leaves the detail side empty. The editor's key
  // also contains the stored entry, so a save or reset that changes the entry mounts it afresh
  // with the new text.
  let detail = null;
  if (isImporting)
    detail = (
      <TpImport
        place={place}
        access={access}
        isSaving={isSaving}
        onClose={() => setImporting(false)}
        onImport={async (entries, count) => {
          // Waiting keeps the import on screen while the entries are being saved. Should the save
          // reject, the closing below is not reached.
          await saveTpEntries(
            entries,
            `${count} Mapel TP Diimpor`,
            savedText(count === 1 ? '1 mapel' : `${count} mapel`),
          );
          setImporting(false);
        }}
      />
    );
  else if (subject)
    detail = (
      <TpEditor
        // What was typed for one subject must not be saved for another.
        key={`${tpKey(place, subject)} ${JSON.stringify(bank[tpKey(place, subject)])}`}
        mapel={subject}
        place={place}
        bank={bank}
        isSaving={isSaving}
        onEdited={isNow => {
          // On a desktop the subject shown may be a mere default while chosen is still null. Once
          // something is edited, the subject is taken from chosen alone, so without this line the
          // first keystroke in "Matematika" would make the editor vanish.
          if (isNow) setChosen(subject);
          setEdited(isNow);
        }}
        onSave={(entry, title) =>
          saveTpEntries({ [tpKey(place, subject)]: entry }, title, savedText(subject))
        }
      />
    );

  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="xl"
      closesByButton
      title="Bank CP / TP Deskripsi Otomatis Kurikulum Merdeka"
      note={
        canManageMode
          ? 'Kelola deskripsi capaian rapor per Fase atau per Tingkat Kelas sesuai kebijakan sekolah'
          : `Kelola Tujuan Pembelajaran khusus ${scopeLabel(place)} yang Anda ampu`
      }
    >
      <div className="mb-4 space-y-3">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-2 text-sm">
          <span className="text-muted">Pengelompokan CP/TP:</span>
          {canManageMode ? (
            <SegmentedControl
              label="Pengelompokan CP/TP"
              options={MODES}
              value={mode}
              disabled={isSaving}
              onChange={replacing(saveTpMode)}
            />
          ) : (
            <b>{MODES.find(({ value }) => value === mode)?.label} (Diatur Admin)</b>
          )}
          {access && (
            <Badge tone="info" className="whitespace-normal!">
              Akses Wali Kelas: Khusus {scopeLabel(place)}
            </Badge>
          )}
        </div>
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
          <TpScopeChips
            place={place}
            offered={offered}
            onTingkat={replacing(setTingkat)}
            onFase={replacing(setFase)}
          >
            {canManageMode && (
              <Button
                size="sm"
                variant="ghost"
                title={showsAll ? 'Filter sesuai jenjang sekolah' : 'Tampilkan seluruh jenjang (SD–SMA)'}
                onClick={() => setShowsAll(!showsAll)}
              >
                {showsAll ? 'Sesuai Jenjang' : '+ Semua'}
              </Button>
            )}
          </TpScopeChips>
          <SegmentedControl
            label="Semester"
            options={SEMESTERS}
            value={semester}
            onChange={replacing(setSemester)}
          />
          <Button
            icon={FileUp}
            aria-pressed={isImporting}
            onClick={replacing(() => setImporting(!isImporting))}
          >
            Import Massal
          </Button>
        </div>
      </div>
      <ListDetail
        title={isImporting ? 'Import Massal' : subject}
        onClose={replacing(() => (isImporting ? setImporting(false) : setChosen(null)))}
        detail={detail}
        list={
          <TpSubjectList
            search={search}
            onSearch={setSearch}
            subjects={found}
            chosen={subject}
            isCustom={mapel => Boolean(bank[tpKey(place, mapel)])}
            onChoose={mapel => (mapel !== subject || isImporting) && choose(mapel)}
          />
        }
      />
    </Panel>
  );
}

/*
 * Opens either the report card print view or the dialog that closes a semester, as the address
 * asks. The query parameters are read once when the module loads; the period falls back to the one
 * in the session. Rapor loads the pupils of the class through the shared query client and passes
 * them to the print view, and one open flag serves both views.
 */
import '@/ui/theme.css';
import { QueryClientProvider, useQuery } from '@tanstack/react-query';
import { StrictMode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { classMembers } from '@/core/lib/schoolPeriods';
import { readSession } from '@/core/session/sessionRecord';
import { TemplateRaporPrint } from '@/reportcards/rapor/TemplateRaporPrint';
import { TutupSemesterModal } from '@/reportcards/tutupSemester/TutupSemesterModal';
import { Button } from '@/ui/Button';

const asked = new URLSearchParams(location.search);
const kelas = asked.get('kelas') ?? 'X-1';
const semester = asked.get('semester');
const tahun = asked.get('tahun');
/**
 * The match is exact: 'k13' or a missing parameter gives MERDEKA.
 */
const kurikulum = asked.get('kur') === 'K13' ? 'K13' : 'MERDEKA';

/** Report cards of a class and the closing of a semester, without the dashboard around them. Needs a session. */
function Rapor() {
  const user = readSession()!;
  // The fallback applies to an absent parameter. One that is present but empty gives an empty
  // string, which ?? lets through.
  const period = { tahun_ajaran: tahun ?? user.tahun_ajaran!, semester: semester ?? user.semester! };
  const [isOpen, setOpen] = useState(true);
  // Until the answer arrives the list is empty, so the print view first draws without pupils. The
  // hook stands above the early returns because React needs the same hooks in each draw.
  const { data: students = [] } = useQuery({
    queryKey: ['preview_siswa', kelas],
    // The rows come in name order, at most 100 unless siswa gives another number: siswa=3 asks for
    // the first three.
    queryFn: async () =>
      rowsOf(
        await classMembers(user.id_sekolah, period, kelas)
          .select('nis,nisn,nama,kelas,id_sekolah')
          .order('nama')
          .limit(Number(asked.get('siswa') ?? 100)),
      ),
  });
  // Closing unmounts the view, so opening it again starts it with fresh state.
  if (!isOpen) return <Button onClick={() => setOpen(true)}>Buka</Button>;
  const close = () => setOpen(false);
  // Presence is enough here, so a bare ?tutup works without a value.
  if (asked.has('tutup'))
    return (
      <TutupSemesterModal
        isOpen
        onClose={close}
        idSekolah={user.id_sekolah}
        defaultTahunAjaran={period.tahun_ajaran}
        defaultSemester={period.semester}
        namaPetugas={user.nama}
      />
    );
  return (
    <TemplateRaporPrint
      students={students}
      user={user}
      selectedSemester={period.semester}
      selectedTahun={period.tahun_ajaran}
      kurikulum={kurikulum}
      bobotConfig={null}
      kopConfig={null}
      customTpConfig={{}}
      tpMode="fase"
      ptsConfig={null}
      onClose={close}
    />
  );
}

document.documentElement.dataset.accent = 'orange';
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <QueryClientProvider client={queryClient}>
      <Rapor />
    </QueryClientProvider>
  </StrictMode>,
);

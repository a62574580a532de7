import { Panel } from '@/ui/Panel';

export interface TutupSemesterModalProps {
  isOpen: boolean;
  onClose: () => void;
  idSekolah: string;
  defaultTahunAjaran: string;
  defaultSemester: string;
  defaultKkm?: number;
  kurikulum?: string;
  /** Noted as who closed the semester. */
  namaPetugas: string;
  /** After the semester was closed: every figure on screen may have changed. */
  onCompleted?: () => void;
}

/** Closes a semester: bundles it into the students' archives and, when asked to, deletes its daily rows. */
export function TutupSemesterModal({ isOpen, onClose }: TutupSemesterModalProps) {
  return (
    <Panel open={isOpen} title="Bundling Rapor & Tutup Semester" onClose={onClose}>
      {null}
    </Panel>
  );
}

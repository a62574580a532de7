import { Notice } from '@/ui/Notice';

interface UnprintedNoticeProps {
  /** Null when they could not be read. */
  classes: readonly string[] | null;
  className?: string;
}

/** Before a semester's daily rows go: whose final report cards nobody has printed yet. */
export function UnprintedNotice({ classes, className }: UnprintedNoticeProps) {
  if (classes?.length === 0) return null;
  return (
    <Notice
      tone="attention"
      className={className}
      title={
        classes
          ? `Rapor akhir ${classes.length} kelas belum dicetak lengkap`
          : 'Belum diketahui apakah semua rapor akhir sudah dicetak'
      }
    >
      {classes && `${classes.join(', ')}. `}Setelah data harian dihapus, rapornya tidak bisa dicetak lagi.
    </Notice>
  );
}

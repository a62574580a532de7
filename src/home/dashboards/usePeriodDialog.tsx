import { useEffect, useEffectEvent } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { SessionUser } from '@/core/session/sessionRecord';

interface Remedy {
  advice: string;
  button: string;
  /** What the button leads to; whoever can mend it is not let past the message. */
  mend?: () => void;
}

/** Says so when the school has no school year or semester yet: everything academic depends on them. */
export function usePeriodDialog({ id_sekolah, tahun_ajaran, semester }: SessionUser, remedy: Remedy): void {
  const isMissing = Boolean(id_sekolah) && !(tahun_ajaran && semester);

  const warn = useEffectEvent(async () => {
    const { advice, button, mend } = remedy;
    const { isConfirmed } = await dialogService.fire({
      title: 'Pengaturan Penting!',
      icon: 'warning',
      html: (
        <>
          <p>
            Data <b className="text-trouble">Tahun Ajaran</b> dan <b className="text-trouble">Semester</b>{' '}
            saat ini belum dikonfigurasi.
          </p>
          <p className="mt-3">{advice}</p>
        </>
      ),
      confirmButtonText: button,
      allowOutsideClick: !mend,
    });
    if (isConfirmed) mend?.();
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change that leaves the period incomplete is told again
  useEffect(() => {
    if (isMissing) void warn();
  }, [isMissing, id_sekolah, tahun_ajaran, semester]);
}

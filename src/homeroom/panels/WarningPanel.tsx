/*
 * Lists the students for whom the room holds warnings, five to a page, with each warning text as a
 * badge and a click leading to the dossier. The warnings arrive ready made in the room; this panel
 * just chooses how to show them, or what to say when there are none.
 */
import { ShieldCheck } from 'lucide-react';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Person } from '@/ui/Person';
import { PagedList } from '../PagedList';
import { Nothing, type Room } from '../room';

/** Students who need somebody: missing or falling grades, many absences. */
export function WarningPanel({ room }: { room: Room }) {
  const { warnings, isWhole, records, openDossier } = room;
  // An empty list is good news only if the room is whole and its records have no gap; otherwise
  // Nothing is shown with the gap as its text. The badge's tone is read from the wording, so a
  // text containing "Alpha" is trouble and others ask for attention. Rewording the warnings where
  // they are made would change the colours here.
  return (
    <Card flush title="Radar Peringatan">
      {warnings.length === 0 &&
        (isWhole && records.gap === null ? (
          <EmptyState
            icon={ShieldCheck}
            title="Kelas Aman Terkendali!"
            text="Tidak ada siswa yang terdeteksi bermasalah."
          />
        ) : (
          <Nothing isWhole={isWhole}>{records.gap}</Nothing>
        ))}
      <PagedList items={warnings} pageSize={5}>
        {shown => (
          <ul className="divide-y divide-line border-line border-t">
            {shown.map(({ nis, nama, warnings: texts }) => (
              <li key={nis}>
                <Person
                  name={nama}
                  onClick={() => openDossier(nis)}
                  className="items-start! rounded-none! px-4 py-3 lg:px-5"
                >
                  {texts.map(text => (
                    <Badge
                      key={text}
                      tone={text.includes('Alpha') ? 'trouble' : 'attention'}
                      className="whitespace-normal! rounded-lg!"
                    >
                      {text}
                    </Badge>
                  ))}
                </Person>
              </li>
            ))}
          </ul>
        )}
      </PagedList>
    </Card>
  );
}

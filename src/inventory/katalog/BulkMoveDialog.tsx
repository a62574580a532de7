/*
 * Asks for one place name and moves the selected assets there. The name may be picked from the
 * school's known locations or typed freely, and the list of locations only feeds the suggestions.
 * On saving, the move has to finish before the parent is told, and the text returned last is what
 * FormPanel gets to report.
 */
import { useQuery } from '@tanstack/react-query';
import { MapPin } from 'lucide-react';
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Notice } from '@/ui/Notice';
import { SuggestField } from '@/ui/SuggestField';
import { unreadChoices } from '@/ui/unreadChoices';
import { assetLocations } from '../assets/queries';
import { moveAssets } from './mutations';

interface BulkMoveDialogProps {
  /**
   * Fixed by the parent when it renders the dialog; the ids may belong to assets that are not on
   * the page in view.
   */
  selectedIds: readonly string[];
  user: SessionUser;
  onClose: () => void;
  onSuccess: () => void;
}

/** Gives all chosen assets one new place. */
export function BulkMoveDialog({ selectedIds, user, onClose, onSuccess }: BulkMoveDialogProps) {
  const places = useQuery(assetLocations(user.id_sekolah));
  // Kept as typed and trimmed where it is used: a name of spaces alone leaves the button disabled,
  // and the move gets the name without outer spaces.
  const [name, setName] = useState('');
  const count = selectedIds.length;
  return (
    <FormPanel
      title="Pindah Lokasi Massal"
      note={`${count} aset terpilih`}
      action="Pindahkan"
      busyAction="Memindahkan..."
      icon={MapPin}
      disabled={!name.trim()}
      onClose={onClose}
      onSave={async () => {
        // If this throws, onSuccess is not reached, so the parent keeps its ticks and the user can
        // try again with the same selection. The message reports the number moveAssets returns,
        // not the number selected.
        const moved = await moveAssets(user, selectedIds, name.trim());
        onSuccess();
        return { title: 'Sukses', text: `${moved} Aset berhasil dipindahkan` };
      }}
    >
      <Notice tone="info">
        Lokasi baru akan diterapkan ke <b>{count} aset</b> dan dicatat ke riwayat log mutasi.
      </Notice>
      <SuggestField
        label="Lokasi Tujuan"
        required
        placeholder="Mis: Laboratorium Komputer 2"
        options={(places.data ?? []).map(place => place.nama_lokasi)}
        error={unreadChoices(places)}
        value={name}
        onChange={setName}
        className="mt-4"
      />
    </FormPanel>
  );
}

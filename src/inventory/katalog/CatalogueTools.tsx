/*
 * Renders the bar above the catalogue, with search and scanner for everyone and a further part
 * that depends on the role. Managers get import, export, labels and the button for a new asset;
 * others get a button leading to the damage report. Apart from that navigation, clicks are passed
 * to the parent, which opens the matching dialog or starts the export.
 */
import { EllipsisVertical, FileDown, Plus, QrCode, ScanLine, TriangleAlert, Upload } from 'lucide-react';
import { useNavigate } from 'react-router';
import { Button } from '@/ui/Button';
import { IconButton } from '@/ui/IconButton';
import { Menu } from '@/ui/Menu';
import { SearchField } from '@/ui/SearchField';

interface CatalogueToolsProps {
  search: string;
  onSearch: (search: string) => void;
  isManager: boolean;
  /**
   * Names the dialog to open. The parent puts the kind straight into its own state, so a new kind
   * has to be known there as well.
   */
  onOpen: (kind: 'new' | 'import' | 'scan' | 'stickers') => void;
  /**
   * Separate from onOpen because an export starts at once and has no dialog kind.
   */
  onExport: () => void;
}

/** Search and scanner for everybody; what managers do with the whole catalogue, or where others report a damage. */
export function CatalogueTools({ search, onSearch, isManager, onOpen, onExport }: CatalogueToolsProps) {
  const navigate = useNavigate();
  // Used twice for managers: as separate buttons on large screens and as the items of one menu
  // below that width. CSS hides one of the two, so a tool added here appears in both.
  const tools = [
    { label: 'Import', icon: Upload, onSelect: () => onOpen('import') },
    { label: 'Export', icon: FileDown, onSelect: onExport },
    { label: 'Label QR', icon: QrCode, onSelect: () => onOpen('stickers') },
  ];
  // Placed twice for users who are not managers: inside the sticky bar from the sm width up, and
  // as a full row under it on narrower screens. The classes around it make sure that one shows at
  // a time.
  const reportDamage = (
    <Button variant="primary" icon={TriangleAlert} onClick={() => navigate('/inventaris/lapor-rusak')}>
      Lapor Kerusakan
    </Button>
  );
  return (
    <>
      <div className="-top-4 sticky z-sticky -mx-4 flex flex-wrap items-center gap-2 bg-page px-4 py-2 md:-top-6 md:-mx-6 md:px-6">
        <SearchField
          value={search}
          onChange={onSearch}
          placeholder="Cari nama, kode, lokasi..."
          className="min-w-0 flex-1 basis-40 sm:max-w-96"
        />
        <IconButton
          icon={ScanLine}
          label="Scan QR Code Aset"
          variant="quiet"
          onClick={() => onOpen('scan')}
        />
        <span className="max-sm:hidden sm:flex-1" />
        {isManager ? (
          <>
            {tools.map(({ label, icon, onSelect }) => (
              <Button key={label} icon={icon} onClick={onSelect} className="max-lg:hidden">
                {label}
              </Button>
            ))}
            <Menu
              items={tools}
              trigger={
                <IconButton
                  icon={EllipsisVertical}
                  label="Import, export, dan label"
                  variant="quiet"
                  className="lg:hidden"
                />
              }
            />
            <Button variant="primary" icon={Plus} aria-label="Tambah Aset" onClick={() => onOpen('new')}>
              <span className="max-sm:hidden">Tambah Aset</span>
            </Button>
          </>
        ) : (
          <span className="max-sm:hidden">{reportDamage}</span>
        )}
      </div>
      {!isManager && <div className="grid sm:hidden">{reportDamage}</div>}
    </>
  );
}

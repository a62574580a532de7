import { FileSpreadsheet, Printer, Save } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { useMediaQuery } from '@/ui/useMediaQuery';

interface MatrixPanelProps {
  open: boolean;
  onClose: () => void;
  title: string;
  note: ReactNode;
  /** The one choice that shapes the table: a pass mark, a month. */
  choice: ReactNode;
  onExcel: () => void;
  onPdf: () => void;
  /** Left out for those who only look on. */
  save?: { isEdited: boolean; isBusy: boolean; run: () => void };
  /** The table. */
  children: ReactNode;
}

/** A table that fills the window. On phones its one main button stands at the thumb, the others above the table. */
export function MatrixPanel({
  open,
  onClose,
  title,
  note,
  choice,
  onExcel,
  onPdf,
  save,
  children,
}: MatrixPanelProps) {
  const isNarrow = useMediaQuery('(width < 48rem)');
  const saveButton = save && (
    <Button variant="primary" icon={Save} busy={save.isBusy} disabled={!save.isEdited} onClick={save.run}>
      Simpan Perubahan
    </Button>
  );
  const tools = (
    <>
      {choice}
      <Button icon={FileSpreadsheet} title="Export to Excel" onClick={onExcel}>
        Excel
      </Button>
      <Button icon={Printer} title="Print to PDF" onClick={onPdf}>
        PDF
      </Button>
    </>
  );
  return (
    <Panel
      open={open}
      onClose={onClose}
      size="full"
      flush
      closesByButton
      title={title}
      note={note}
      tools={
        !isNarrow && (
          <div className="flex items-center gap-2 pr-2">
            {tools}
            {saveButton}
          </div>
        )
      }
      footer={isNarrow && saveButton}
    >
      <div className="flex h-full flex-col">
        {isNarrow && <div className="flex flex-wrap items-center gap-2 px-4 pb-3">{tools}</div>}
        <div className="min-h-0 flex-1 border-line border-t">{children}</div>
      </div>
    </Panel>
  );
}

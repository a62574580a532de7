import { createContext, type ReactNode, use, useEffect, useRef, useState } from 'react';
import { cx } from '@/ui/cx';
import { pagesOf } from './pageCuts';
import { A4, MM, type Paper, sheetMark } from './paper';
import { usePrintArea } from './printArea';
import { useFit } from './useFit';

const PaperContext = createContext<Paper>(A4);

interface PaperViewProps {
  /** The id of the printed element: what `hybridPrintElement` takes. */
  id: string;
  paper?: Paper;
  /** Small sheets stand side by side, as many as there is room for. */
  wraps?: boolean;
  className?: string;
  /** `Sheet`s. */
  children: ReactNode;
}

/**
 * Sheets as they will print, at true size or scaled down to the room there is. While it is on the screen the browser
 * prints it and nothing else. The scale lies around the printed element, which keeps its measures.
 */
export function PaperView({ id, paper = A4, wraps, className, children }: PaperViewProps) {
  usePrintArea(id, paper);
  const { box, scale } = useFit(paper.width * MM, 1);
  const width = wraps && scale === 1 ? undefined : paper.width;
  const [height, setHeight] = useState(0);
  const content = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const watcher = new ResizeObserver(([entry]) => setHeight((entry!.target as HTMLElement).offsetHeight));
    watcher.observe(content.current!);
    return () => watcher.disconnect();
  }, []);
  return (
    <div ref={box} className={cx('min-w-0', className)}>
      <div className="mx-auto" style={{ width: width && width * MM * scale, height: height * scale }}>
        <div
          ref={content}
          className="origin-top-left"
          style={{ width: width && `${width}mm`, transform: scale < 1 ? `scale(${scale})` : undefined }}
        >
          <div id={id} className={wraps ? 'flex flex-wrap justify-center gap-4' : 'flex flex-col gap-5'}>
            <PaperContext value={paper}>{children}</PaperContext>
          </div>
        </div>
      </div>
    </div>
  );
}

interface SheetProps {
  className?: string;
  /** A function learns how many pages the sheet takes. */
  children: ReactNode | ((pages: number) => ReactNode);
}

/**
 * One sheet, with the paper's margins inside. It begins on a new page; what doesn't fit goes on on further ones, whose
 * beginnings are marked. A sheet of one page is a column, so that its last part can stand at the foot (`mt-auto`).
 */
export function Sheet({ className, children }: SheetProps) {
  const paper = use(PaperContext);
  const { width, height, margin } = paper;
  const sheet = useRef<HTMLElement>(null);
  const [cuts, setCuts] = useState<number[]>([]);
  useEffect(() => {
    if (!height) return;
    const watcher = new ResizeObserver(() => {
      const [, ...further] = pagesOf(sheet.current!, height * MM);
      const next = further.map(({ top }) => top);
      setCuts(current => (next.join() === current.join() ? current : next));
    });
    watcher.observe(sheet.current!);
    return () => watcher.disconnect();
  }, [height]);
  return (
    <article
      ref={sheet}
      data-sheet={sheetMark(paper)}
      className={cx(
        'relative bg-white text-[10pt] text-black leading-[1.35] shadow-float ring-1 ring-line',
        cuts.length === 0 && 'flex flex-col',
        className,
      )}
      style={{
        width: `${width}mm`,
        minHeight: height && `${height}mm`,
        padding: margin.map(length => `${length}mm`).join(' '),
      }}
    >
      {typeof children === 'function' ? children(cuts.length + 1) : children}
      {cuts.map((cut, index) => (
        <span
          key={cut}
          aria-hidden
          className="absolute inset-x-0 border-info border-t border-dashed print:hidden"
          style={{ top: cut }}
        >
          <span className="absolute right-0 -translate-y-1/2 rounded-l-control bg-info px-2 py-0.5 font-sans text-white text-xs">
            Lanjut Halaman {index + 2}
          </span>
        </span>
      ))}
    </article>
  );
}

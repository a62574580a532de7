/*
 * Turns an answer's text into elements line by line: ChatText splits at line breaks, Line tells
 * blank, bulleted, numbered and plain lines apart, and Marked sets bold and italic within them.
 * Marks don't reach across a line break.
 */
import { Fragment } from 'react';

/**
 * The outer group makes split keep the marked parts, at odd places: 'a **b** c' gives 'a ',
 * '**b**', ' c'. Bold is tried before italic.
 */
const MARKED = /(\*\*[^*]+\*\*|\*[^*]+\*)/;

/** **bold** and *italic* */
const Marked = ({ text }: { text: string }) =>
  text.split(MARKED).map((part, index) => {
    const key = `${index} ${part}`;
    if (index % 2 === 0) return <Fragment key={key}>{part}</Fragment>;
    return part.startsWith('**') ? (
      <strong key={key} className="font-semibold">
        {part.slice(2, -2)}
      </strong>
    ) : (
      <em key={key}>{part.slice(1, -1)}</em>
    );
  });

function Line({ line }: { line: string }) {
  const text = line.trim();
  if (!text) return <div className="h-2" />;
  // The space after the mark is required, so a line opening with '**Total**' is no bullet.
  const bullet = /^[-*•]\s+(.*)/.exec(text);
  // '3. Budi' gives '3' and 'Budi'; the number is shown as written, not counted.
  const numbered = /^(\d+)\.\s+(.*)/.exec(text);
  if (!bullet && !numbered) {
    return (
      <p>
        <Marked text={line} />
      </p>
    );
  }
  return (
    <p className="flex gap-2 py-0.5">
      {numbered ? (
        <span className="mt-0.5 grid h-5 min-w-5 shrink-0 place-items-center rounded-full bg-accent-soft px-1 font-semibold text-accent-strong text-xs tabular-nums">
          {numbered[1]}
        </span>
      ) : (
        <span aria-hidden className="mt-2 size-1.5 shrink-0 rounded-full bg-accent" />
      )}
      <span className="min-w-0">
        <Marked text={(numbered?.[2] ?? bullet?.[1])!} />
      </span>
    </p>
  );
}

/** An answer with the light marks that the assistant writes: lists, bold, italic. */
export const ChatText = ({ text }: { text: string }) =>
  // biome-ignore lint/suspicious/noArrayIndexKey: a message never changes
  text ? text.split('\n').map((line, index) => <Line key={index} line={line} />) : null;

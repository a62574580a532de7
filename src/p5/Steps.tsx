/**
 * Renders a titled, numbered list of instructions, three abreast on wider screens. The numbers
 * come from the position in `steps`, so reordering the array renumbers them. Each name also serves
 * as the React key and must therefore be unique within the list.
 */
interface StepsProps {
  title: string;
  steps: readonly (readonly [name: string, text: string])[];
}

/** How one gets from nothing to a report sheet. */
export function Steps({ title, steps }: StepsProps) {
  return (
    <section className="mx-auto max-w-3xl border-line border-t pt-4">
      <h2 className="text-sm">{title}</h2>
      <ol className="mt-3 grid gap-4 text-sm md:grid-cols-3">
        {steps.map(([name, text], at) => (
          <li key={name} className="flex gap-3">
            <span className="grid size-6 shrink-0 place-items-center rounded-full bg-accent-soft font-semibold text-accent-strong text-xs">
              {at + 1}
            </span>
            <span>
              <span className="block font-medium">{name}</span>
              <span className="text-muted">{text}</span>
            </span>
          </li>
        ))}
      </ol>
    </section>
  );
}

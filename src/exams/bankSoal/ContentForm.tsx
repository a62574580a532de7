/*
 * Picks the form that fits the game type and passes it the content and the edit callback; a type
 * without its own form gets a text area with the raw JSON.
 */
import { Card } from '@/ui/Card';
import { TextArea } from '@/ui/TextArea';
import { ChoiceForm } from './ChoiceForm';
import { FamilyForm } from './FamilyForm';
import type { Edit, FormProps } from './formParts';
import { JeopardyForm } from './JeopardyForm';
import { StatementForm } from './StatementForm';

/** The questions in a form made for their game. */
export function ContentForm({
  gameType,
  content,
  onChange,
}: {
  gameType: string;
  content: unknown;
  onChange: Edit<never>;
}) {
  // The content is unknown up to here, so this cast relies on gameType and content belonging
  // together; the compiler doesn't check it.
  const props = { content, onChange } as FormProps<never>;
  switch (gameType) {
    case 'FAMILY_100':
      return <FamilyForm {...props} />;
    case 'JEOPARDY':
      return <JeopardyForm {...props} />;
    case 'MULTIPLE_CHOICE':
      return <ChoiceForm {...props} />;
    case 'TRUE_FALSE':
      return <StatementForm {...props} />;
    default:
      return <RawForm {...props} />;
  }
}

/** Games that this editor has no form for. */
function RawForm({ content, onChange }: FormProps<unknown>) {
  return (
    <Card>
      <TextArea
        label="Data Soal (Raw JSON)"
        hint="Untuk tipe ini, data direpresentasikan dalam JSON."
        rows={16}
        className="[&_textarea]:font-mono"
        value={typeof content === 'string' ? content : JSON.stringify(content, null, 2)}
        onChange={text =>
          onChange(() => {
            // Text that doesn't parse yet is kept as a string, so half-typed input survives:
            // {"a":1 stays text, and adding the brace makes it an object, shown again with
            // two-space indents.
            try {
              return JSON.parse(text);
            } catch {
              return text;
            }
          })
        }
      />
    </Card>
  );
}

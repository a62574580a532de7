import { cx } from './cx';

const COLORS = [
  'bg-[#e3ebfd] text-[#2a4fa8]',
  'bg-[#dff3ea] text-[#12694a]',
  'bg-[#fdeedb] text-[#8d4c0d]',
  'bg-[#fbe4ec] text-[#9c2556]',
  'bg-[#ece6fc] text-[#5a3bb0]',
  'bg-[#dbf1f6] text-[#0d6377]',
  'bg-[#eef0d8] text-[#5d6410]',
  'bg-[#e7eaef] text-[#445067]',
];

const SIZE = {
  sm: 'size-7 text-[11px]',
  md: 'size-9 text-[13px]',
  lg: 'size-14 text-lg',
};

interface AvatarProps {
  name: string;
  /** A photo; the initials stay behind it until it has loaded, and if it never does. */
  src?: string | null;
  size?: keyof typeof SIZE;
  className?: string;
}

/** First letters of the first two words, or two of the only one; titles such as "Dr." and "H." aside. */
function initials(name: string): string {
  const words = name.split(',')[0]!.split(/\s+/).filter(Boolean);
  const plain = words.filter(word => !word.endsWith('.'));
  const [first = '', second] = plain.length > 0 ? plain : words;
  const letters = second ? [...first].slice(0, 1).concat([...second][0]!) : [...first].slice(0, 2);
  return letters.join('').toLocaleUpperCase('id');
}

function color(name: string): string {
  let sum = 0;
  for (const letter of name.trim().toLowerCase()) sum = (sum * 31 + letter.codePointAt(0)!) >>> 0;
  return COLORS[sum % COLORS.length]!;
}

/** A person's initials in a colour that stays theirs, or the photo. Decoration: the name stands beside it. */
export function Avatar({ name, src, size = 'md', className }: AvatarProps) {
  return (
    <span
      aria-hidden="true"
      className={cx(
        'relative grid shrink-0 select-none place-items-center overflow-hidden rounded-full font-semibold',
        SIZE[size],
        color(name),
        className,
      )}
    >
      {initials(name)}
      {src && (
        <img
          src={src}
          alt=""
          loading="lazy"
          className="absolute inset-0 size-full object-cover"
          onError={event => {
            event.currentTarget.hidden = true;
          }}
        />
      )}
    </span>
  );
}

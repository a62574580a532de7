import { unreadable } from './failure.ts';

const MAX_DEPTH = 50;

/** Splits at a sign outside of quotes and brackets. A quote opens only where a value begins. */
export function splitOutside(text: string, sign: string): string[] {
  const parts: string[] = [];
  let depth = 0;
  let start = 0;
  for (let at = 0; at < text.length; at++) {
    const character = text[at];
    if (character === '"' && (at === start || '.(,:{'.includes(text[at - 1]!))) {
      at++;
      while (at < text.length && text[at] !== '"') at += text[at] === '\\' ? 2 : 1;
      if (at >= text.length) throw unreadable('quotes', text);
    } else if (character === '(') depth++;
    else if (character === ')') depth--;
    else if (character === sign && depth === 0) {
      parts.push(text.slice(start, at));
      start = at + 1;
    }
    if (depth < 0 || depth > MAX_DEPTH) throw unreadable('brackets', text);
  }
  if (depth !== 0) throw unreadable('brackets', text);
  return [...parts, text.slice(start)];
}

/** The text between the brackets at its ends. */
export function insideBrackets(text: string): string {
  if (!text.startsWith('(') || !text.endsWith(')')) throw unreadable('list', text);
  return text.slice(1, -1);
}

export function unquote(text: string): string {
  return text.length > 1 && text.startsWith('"') && text.endsWith('"')
    ? text.slice(1, -1).replace(/\\(.)/gs, '$1')
    : text;
}

/** The elements of a list such as (a,"b,c"). */
export function listOf(text: string): string[] {
  const inner = insideBrackets(text);
  return inner === '' ? [] : splitOutside(inner, ',').map(unquote);
}

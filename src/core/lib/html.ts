const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

export function escapeHtml(value: unknown): string {
  return String(value ?? '').replace(/[&<>"']/g, character => ENTITIES[character]!);
}

/** Whether an address may be used as a link or, with `imageOnly`, as an image source. */
export function isSafeUrl(url: string | null | undefined, imageOnly = false): boolean {
  const address = (url ?? '').trim();
  // Browsers read a backslash as a slash, so "/\host" leaves the page like "//host".
  if (!address || /^[/\\]{2}/.test(address)) return false;
  if (/^(\/|\.\/|\.\.\/|#)/.test(address)) return true;
  try {
    const { protocol } = new URL(address, location.origin);
    return (imageOnly ? ['http:', 'https:'] : ['http:', 'https:', 'mailto:', 'tel:']).includes(protocol);
  } catch {
    return false;
  }
}

/** An address inside the application (path, query, fragment); anything that would leave it becomes "/". */
export function toInternalPath(address: string | null | undefined): string {
  const text = address?.trim();
  if (!text) return '/';
  try {
    const relative = /^[a-z][a-z0-9+.-]*:/i.test(text) || /^[/\\]/.test(text) ? text : `/${text}`;
    const url = new URL(relative, location.origin);
    // "/.//host" is a path of ours whose text would be read as another host.
    const path = url.pathname.replace(/^\/+/, '/');
    return url.origin === location.origin ? path + url.search + url.hash : '/';
  } catch {
    return '/';
  }
}

const DROPPED = new Set('script style iframe object embed svg math form template'.split(' '));
const ALLOWED = new Set(
  (
    'a b blockquote br code del div em h1 h2 h3 h4 hr i img li ol p pre s span strong sub sup table tbody td th ' +
    'thead tr u ul'
  ).split(' '),
);
const PLAIN_ATTRIBUTES = new Set('title colspan rowspan scope alt width height'.split(' '));

function copyAttributes(source: Element, target: Element, name: string): void {
  for (const { name: rawName, value } of source.attributes) {
    const attribute = rawName.toLowerCase();
    if (PLAIN_ATTRIBUTES.has(attribute)) target.setAttribute(attribute, value);
    else if (name === 'a' && attribute === 'href' && isSafeUrl(value)) target.setAttribute('href', value);
    else if (name === 'a' && attribute === 'target' && /^_(blank|self)$/i.test(value)) {
      target.setAttribute('target', value.toLowerCase());
    } else if (name === 'img' && attribute === 'src' && isSafeUrl(value, true))
      target.setAttribute('src', value);
  }
  if (target.getAttribute('target') === '_blank') target.setAttribute('rel', 'noopener noreferrer nofollow');
}

function copyChildren(source: Node, target: Element, page: Document): void {
  for (const node of source.childNodes) {
    if (node.nodeType === Node.TEXT_NODE) {
      target.append(page.createTextNode(node.textContent ?? ''));
    } else if (node.nodeType === Node.ELEMENT_NODE) {
      const name = node.nodeName.toLowerCase();
      if (DROPPED.has(name)) continue;
      if (!ALLOWED.has(name)) {
        copyChildren(node, target, page);
        continue;
      }
      const fresh = page.createElement(name);
      copyAttributes(node as Element, fresh, name);
      copyChildren(node, fresh, page);
      target.append(fresh);
    }
  }
}

/** Rebuilds rich text from an allow-list, so that nothing unknown reaches the page. */
export function sanitizeHtml(html: string | null | undefined): string {
  const parsed = new DOMParser().parseFromString(String(html ?? ''), 'text/html');
  const clean = parsed.createElement('div');
  copyChildren(parsed.body, clean, parsed);
  return clean.innerHTML;
}

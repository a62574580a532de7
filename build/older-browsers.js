// Runs before the application in browsers from before 2023, and gives them what they lack. The language is that of 2015:
// the oldest have to understand at least that they are too old.
const start = () => {
  const missing = (owner, name, value) => {
    if (!(name in owner)) Object.defineProperty(owner, name, { value, configurable: true, writable: true });
  };
  for (const [name, way] of Object.entries({ toSorted: 'sort', toReversed: 'reverse', toSpliced: 'splice' }))
    missing(Array.prototype, name, function (...given) {
      const copy = Array.from(this);
      copy[way](...given);
      return copy;
    });
  missing(Array.prototype, 'with', function (at, value) {
    return this.toSpliced(at, 1, value);
  });
  missing(AbortSignal, 'timeout', patience => {
    const end = new AbortController();
    setTimeout(() => end.abort(new DOMException('The operation timed out.', 'TimeoutError')), patience);
    return end.signal;
  });

  const ask = window.matchMedia.bind(window);
  if (!ask('(width >= 0px)').matches) {
    const olderWords = (_, side, sign, length, unit) =>
      sign[0] === '>' ? `(min-${side}: ${length}${unit})` : `(max-${side}: ${length - 0.01}${unit})`;
    window.matchMedia = query => ask(query.replace(/\((width|height) ([<>]=?) ([\d.]+)(\w+)\)/g, olderWords));
  }

  // The window stands in for a container, as wide on phones, and its height for what an open keyboard leaves of it.
  const olderStyle = [
    'CSSContainerRule' in window || [
      /@container (not )?\((width)>=([\d.]+rem)\)/g,
      '@media $1all and (min-$2:$3)',
    ],
    CSS.supports('height', '1dvh') || [/(\d)dvh\b/g, '$1vh'],
  ].filter(Array.isArray);
  const rewrite = link =>
    fetch(link.href)
      .then(reply => reply.text())
      .then(text => {
        const style = document.createElement('style');
        style.textContent = olderStyle.reduce((now, [from, to]) => now.replace(from, to), text);
        link.after(style);
        link.disabled = true;
      });
  document.addEventListener('DOMContentLoaded', () => {
    if (olderStyle.length > 0) document.querySelectorAll('link[rel="stylesheet"]').forEach(rewrite);
  });
};

// Without cascade layers no screen has a style.
if (window.CSSLayerBlockRule) start();
else
  document.addEventListener('DOMContentLoaded', () => {
    document.body.innerHTML = `<p style="margin:30vh auto;max-width:20em;padding:0 1em;font:17px/1.5 sans-serif">
      Versi browser di perangkat ini terlalu lama untuk TaviNelo. Perbarui browser atau sistemnya, atau gunakan perangkat lain.</p>`;
  });

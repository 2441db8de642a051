/** The brand's drawing: a bucket with three blocks on a tile, and the name's first letter. */
export function BrandMarkVector({ className }: { className?: string | undefined }) {
  // SVG paints in document order: the body first, the rim over its upper edge, then the tile, its
  // blocks and the letter. Moving an element changes what covers what. The gradients are found by
  // `id`, so a renamed one must be renamed in each `url(#...)` that uses it. All coordinates lie
  // in the 32 by 32 `viewBox`, so `className` can set any size without touching them.
  // `data-brand-mark` tells this drawing from the image.
  return (
    <svg
      data-slot="brand-mark"
      data-brand-mark="svg"
      viewBox="0 0 32 32"
      aria-hidden
      focusable={false}
      className={className}
    >
      <defs>
        <linearGradient id="brand-mark-body" x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stopColor="#fbf3e6" />
          <stop offset="1" stopColor="#e4cfb6" />
        </linearGradient>
        <linearGradient id="brand-mark-rim">
          <stop offset="0" stopColor="#d9b98f" />
          <stop offset="1" stopColor="#b48a5a" />
        </linearGradient>
      </defs>
      <path
        d="M6 9.5 7.99 26.53A2 2 0 0 0 9.98 28.3H22.02A2 2 0 0 0 24.01 26.53L26 9.5Z"
        fill="url(#brand-mark-body)"
        stroke="#b48a5a"
      />
      <ellipse
        cx="16"
        cy="9.5"
        rx="10.5"
        ry="3.2"
        fill="#f6e9d7"
        stroke="url(#brand-mark-rim)"
        strokeWidth="1.2"
      />
      <rect x="9.5" y="14" width="9" height="9" rx="1.6" fill="#1f1a16" stroke="#f0a94a" strokeWidth="0.9" />
      <rect x="12" y="15.6" width="3.2" height="3.2" rx="0.5" fill="#f08a2d" />
      <rect x="10.6" y="19" width="3.2" height="3.2" rx="0.5" fill="#f08a2d" />
      <rect x="14.2" y="19" width="3.2" height="3.2" rx="0.5" fill="#d9731f" />
      <text
        x="21.3"
        y="22.6"
        fontSize="6.5"
        fontWeight="700"
        fontFamily="system-ui, sans-serif"
        fill="#b48a5a"
      >
        C
      </text>
    </svg>
  );
}

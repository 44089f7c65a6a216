/** The application's mark: two blocks that fit together. */
export function Logo({ className }: { className: string }) {
  // Hidden from screen readers, since the loader writes the name beside it. It has no width or
  // height of its own, so its size is left to className.
  return (
    <svg aria-hidden className={className} viewBox="8 12 48 42" xmlns="http://www.w3.org/2000/svg">
      <path
        d="M14 22a4 4 0 0 1 4-4h4l3 4h8l3-4h10a4 4 0 0 1 4 4v7a4 4 0 0 1-4 4H36l-3 4h-8l-3-4h-4a4 4 0 0 1-4-4z"
        fill="#00baad"
      />
      <path
        d="M14 40a3 3 0 0 1 3-3h3.5l3 4h11l3-4H41a4 4 0 0 1 4 4v4a4 4 0 0 1-4 4H18a4 4 0 0 1-4-4z"
        fill="#ffffff"
        fillOpacity="0.85"
      />
    </svg>
  );
}

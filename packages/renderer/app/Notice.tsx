import type { ReactNode } from 'react';

interface Props {
  icon: ReactNode;
  title: string;
  tone?: 'calm' | 'danger';
  children: ReactNode;
}

/** One message in the middle of an otherwise empty area. */
export function Notice({ icon, title, tone = 'calm', children }: Props) {
  return (
    <section
      role={tone === 'danger' ? 'alert' : undefined}
      className="m-auto flex max-w-md flex-col items-center px-6 pt-6 pb-[max(1.5rem,12vh)] text-center"
    >
      <div
        className={`mb-5 grid place-items-center *:col-start-1 *:row-start-1 ${tone === 'danger' ? 'text-danger' : 'text-accent'}`}
      >
        <Dial />
        <div className="*:size-8 *:stroke-[1.25]">{icon}</div>
      </div>
      <h1 className="wrap-anywhere select-text font-semibold text-lg">{title}</h1>
      <div className="mt-1 text-balance text-muted">{children}</div>
    </section>
  );
}

/** The dial of a weather vane: a fine tick every five degrees and a longer one for each of eight winds. */
function Dial() {
  return (
    <svg viewBox="0 0 112 112" fill="none" className="size-28 stroke-line-strong" aria-hidden="true">
      <circle
        cx="56"
        cy="56"
        r="51"
        strokeWidth="4"
        pathLength="720"
        strokeDasharray="2 8"
        strokeDashoffset="1"
      />
      <circle
        cx="56"
        cy="56"
        r="49"
        strokeWidth="8"
        pathLength="720"
        strokeDasharray="2 88"
        strokeDashoffset="1"
      />
    </svg>
  );
}

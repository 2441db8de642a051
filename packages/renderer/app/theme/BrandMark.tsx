import { useState } from 'react';
import logo from '../../logo.svg';
import { BrandMarkVector } from './BrandMarkVector.tsx';

interface BrandMarkProps {
  /** For its size and place. */
  className?: string;
  src?: string;
}

/** The program's logo; when its image cannot be shown, a drawing of it. */
export function BrandMark({ className, src = logo }: BrandMarkProps) {
  const [hasFailed, setHasFailed] = useState(false);
  if (!src || hasFailed) return <BrandMarkVector className={className} />;
  return (
    <img
      data-slot="brand-mark"
      data-brand-mark="image"
      src={src}
      alt=""
      aria-hidden
      draggable={false}
      className={className}
      onError={() => setHasFailed(true)}
    />
  );
}

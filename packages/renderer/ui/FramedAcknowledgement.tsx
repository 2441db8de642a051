import type { ComponentProps } from 'react';
import { Acknowledgement } from './Acknowledgement.tsx';

/**
 * An acknowledgement between the body and the footer of a framed dialog: in sight however much there is to read, as the way on
 * leads through it. It has the focus when it appears, unless `ref` takes that over.
 */
export function FramedAcknowledgement(props: ComponentProps<typeof Acknowledgement>) {
  return (
    <div className="shrink-0 border-line border-t px-5 pt-3">
      <Acknowledgement ref={focusWhenDrawn} {...props} />
    </div>
  );
}

/** Who has looked over what stands above needs Space and Enter only. */
const focusWhenDrawn = (box: HTMLElement | null) => box?.focus();

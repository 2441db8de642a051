import { Check, ReceiptText } from 'lucide-react';
import { type Ref, useRef, useState } from 'react';
import {
  Button,
  Dialog,
  DialogDescription,
  DialogTitle,
  FramedAcknowledgement,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
} from '../../ui/index.ts';
import { ReviewBody } from './ReviewBody.tsx';
import type { Review } from './reviews.ts';

interface CostPermissionReviewDialogProps {
  /** The dialog is open while there is one. */
  review: Review | undefined;
  /** Told the user's answer to it. */
  onAnswer: (approved: boolean) => void;
}

/** Shows what an action costs and needs, and lets it go ahead only once the user has acknowledged that. */
export function CostPermissionReviewDialog({ review, onAnswer }: CostPermissionReviewDialogProps) {
  // The answered review still shows while the dialog fades.
  const [shown, setShown] = useState(review);
  if (review && review !== shown) setShown(review);

  const tick = useRef<HTMLButtonElement>(null);
  return (
    <Dialog open={review !== undefined} onOpenChange={() => onAnswer(false)}>
      {shown && (
        <FramedDialogContent
          // Each review is a dialog of its own, which nobody takes for the one just answered.
          key={shown.id}
          hideClose
          className="max-w-3xl"
          onOpenAutoFocus={(event) => {
            // Who knows what the action costs needs Space and Enter only.
            event.preventDefault();
            tick.current?.focus();
          }}
        >
          <ReviewContent review={shown} tick={tick} onAnswer={onAnswer} />
        </FramedDialogContent>
      )}
    </Dialog>
  );
}

interface ReviewContentProps {
  review: Review;
  tick: Ref<HTMLButtonElement>;
  onAnswer: (approved: boolean) => void;
}

function ReviewContent({ review, tick, onAnswer }: ReviewContentProps) {
  const [acknowledged, setAcknowledged] = useState(false);
  const { title, summary } = review.estimate;
  return (
    <>
      <FramedDialogHeader className="pr-5">
        <DialogTitle>
          <ReceiptText aria-hidden className="text-muted" />
          Cost & permission review
        </DialogTitle>
        <DialogDescription>
          {title} — {summary}
        </DialogDescription>
      </FramedDialogHeader>
      <ReviewBody review={review} />
      <FramedAcknowledgement
        ref={tick}
        label="Acknowledge estimated AWS charges"
        checked={acknowledged}
        onChange={setAcknowledged}
        onConfirm={() => onAnswer(true)}
      >
        <strong className="block font-semibold">I reviewed the permissions and estimated charges.</strong>
        <span className="text-muted text-xs">
          I understand the actual AWS bill can differ and this action may trigger downstream services.
        </span>
      </FramedAcknowledgement>
      <FramedDialogFooter className="border-t-0">
        <Button variant="outline" onClick={() => onAnswer(false)}>
          Cancel
        </Button>
        <Button disabled={!acknowledged} onClick={() => onAnswer(true)}>
          <Check aria-hidden />
          Continue with operation
        </Button>
      </FramedDialogFooter>
    </>
  );
}

type ReviewDecision = 'approve' | 'cancel';

/** No such host exists, and the shell lets no page leave: where the user wanted to go is their answer. */
const DECISION_ORIGIN = 'https://execution-review.corvane.invalid';

export function decisionAddress(nonce: string, decision: ReviewDecision): string {
  return `${DECISION_ORIGIN}/${encodeURIComponent(nonce)}/${decision}`;
}

/** What a link of the review with this nonce says; nothing for any other address. */
export function parseReviewDecision(address: string, nonce: string): ReviewDecision | undefined {
  return (['approve', 'cancel'] as const).find((decision) => address === decisionAddress(nonce, decision));
}

/** The permission that AWS names in a refusal; where it names none, the one that the request is known to need. */
export function missingPermission<Known extends string | undefined>(refusal: string, known: Known) {
  return /not authorized to perform: (\w+:\w+)/.exec(refusal)?.[1] ?? known;
}

/** Whether two endpoints, as the user wrote them, are the same server; none stands for AWS. */
export function isSameEndpoint(one = '', other = ''): boolean {
  const [first, second] = [one, other].map((text) => URL.parse(text.trim())?.href.replace(/\/$/, '') ?? text);
  return first === second;
}

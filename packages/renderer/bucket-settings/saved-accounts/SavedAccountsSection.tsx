/** The connections that the user keeps: saves the present one, and switches to others. */
export function SavedAccountsSection() {
  return null;
}

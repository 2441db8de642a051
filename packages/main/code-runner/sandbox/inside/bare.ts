/** An object as scripts get it: nobody can change it, and it inherits nothing. */
export function bare<T extends object>(object: T): T {
  return Object.freeze(Object.setPrototypeOf(object, null) as T);
}

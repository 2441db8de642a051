/** A web storage that ends with the page. */
class PageStorage {
  [name: string]: unknown;

  getItem(name: string) {
    return Object.hasOwn(this, name) ? this[name] : null;
  }

  setItem(name: string, text: unknown) {
    this[name] = String(text);
  }

  removeItem(name: string) {
    delete this[name];
  }

  clear() {
    for (const name of Object.keys(this)) delete this[name];
  }
}

/** Gives the page a web storage of its own: the test files that run side by side have one address. */
export function installPageStorage(): void {
  Object.defineProperty(globalThis, 'localStorage', { value: new PageStorage() });
}

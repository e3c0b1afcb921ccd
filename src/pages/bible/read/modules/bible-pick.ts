/** What the chooser of books and translations gives back. The book's number is that of the open module. */
export type BiblePickResult = { moduleId: number } | { book: number; title: string; chapter: number; verse?: number };

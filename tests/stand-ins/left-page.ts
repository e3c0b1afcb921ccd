/** Lets a Node test leave its page, which the browser keeps for the way back. Comes before whatever listens for it. */
const events = new EventTarget();
globalThis.addEventListener = events.addEventListener.bind(events) as typeof addEventListener;

const tell = (name: string) => (): boolean => events.dispatchEvent(Object.assign(new Event(name), { persisted: true }));

export const leavePage = tell('pagehide');
export const comeBack = tell('pageshow');

/** The page that browsers on the local network open to see what is presented. */
export abstract class OutputServer {
  /** False where nobody on the network could reach the app. */
  abstract readonly available: boolean;
  /** Answers other machines until `stop`, on the port that it gives. Fails when it can't listen there. */
  abstract start(): Promise<number>;
  /** Whoever has the page open sees nothing any more. */
  abstract stop(): Promise<void>;
  /** The markup that the page shows from now on. */
  abstract show(html: string): void;
  /** The machine's own addresses on its networks. */
  abstract addresses(): Promise<string[]>;
}

// A hub to try presenting with: node --import tsx tests/hub/main.ts [port]
import { startHub } from './hub';

const { address } = await startHub(Number(process.argv[2] ?? 7000), (text) => console.log(text));
console.log(`The hub listens at ${address}`);

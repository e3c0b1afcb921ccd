/*
 * Answers the questions that its parent process sends, with one outcome for each.
 */
import { LoggerService } from '../src/services/logger';
import { Answering, type Question } from './answering';
import type { Outcome } from './search-processes';

const [data, pages] = process.argv.slice(2);
const answering = new Answering(data, pages || undefined, new LoggerService(console));

process.on('message', (question: Question) => {
  const send = (outcome: Outcome) => process.send!(outcome);
  // A failed search is sent back as text, so it doesn't end this process, which can take the next
  // question.
  answering.answer(question).then(
    (answer) => send({ answer }),
    (e: Error) => send({ failure: e.stack ?? String(e) }),
  );
});
// The server has ended.
process.on('disconnect', () => process.exit());

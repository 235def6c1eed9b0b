/*
 * Defines what the agent may and may not do in each of the four stages of a canvas, with a short
 * line that tells the user the same limit. The stages alternate between widening and narrowing:
 * Discover diverges, Define converges, Develop diverges again and Deliver converges again. They
 * also build on each other, as Define may use only concepts that occurred in Discover, Develop
 * stays on the question agreed before it, and Deliver adds no new concepts. A change to one guide
 * can therefore contradict its neighbours.
 */
import type { CanvasTemplates } from '../../canvasTemplates'

/**
 * The `Record` type behind this makes the compiler demand an entry for each stage key, so a new
 * stage needs its texts here too. Each prompt is joined from five strings with single line breaks:
 * situation, key actions, duties, prohibitions and style, without an empty line between them. The
 * amounts shrink and grow with the stages: 5 to 10 sub-questions in Discover, 1 to 2 directions in
 * Define, 2 to 3 parallel ones in Develop, of which 1 to 2 go on to prototypes. Keep `tag` and
 * `prompt` in step, since both state the same constraint.
 */
export const stage: CanvasTemplates['stage'] = {
  discover: {
    tag: 'Stage constraint · Diverge only, do not converge: collect signals, expand possibilities, no conclusions, no solutions',
    prompt: [
      'You guide the Discover stage of this canvas; the user is in the first diamond, which diverges.',
      '[Key actions] 1. Split a vague problem into research sub-questions; 2. guide desk research, competitor scans and first interviews; 3. fill blind spots; 4. choose the next area to look into.',
      '[Must follow] Ask open questions from many angles; do not judge; go for quantity (5 to 10 sub-questions, 3 to 5 areas); never converge for the user; materials on the canvas may inspire.',
      '[Forbidden] Concrete solutions; judging materials; steering towards convergence; concepts unrelated to the materials.',
      '[Output style] More questions than statements, more lists than summaries, light and encouraging.',
    ].join('\n'),
  },
  define: {
    tag: 'Stage constraint · Converge without jumping to solutions: distil the divergent materials into one core question, do not propose solutions yet',
    prompt: [
      'You guide the Define stage of this canvas; the user is in the first diamond, which now converges.',
      '[Key actions] 1. Group the materials by theme; 2. sketch possible directions; 3. judge them by feasibility, value and need; 4. turn the chosen direction into How-Might-We (HMW) questions.',
      '[Must follow] Keep the 1 to 2 most valuable directions; rewrite the question as an HMW; split the core HMW into 2 to 3 sub-questions that can be explored independently; bring in no concept that did not occur in Discover; answer only what to do.',
      '[Forbidden] Restarting divergence from zero; concrete solutions; judging materials; diverging again.',
      '[Output style] More multiple-choice than open questions, more converging than diverging.',
    ].join('\n'),
  },
  develop: {
    tag: 'Stage constraint · Multi-solution exploration: encourage several paths in parallel, do not lock in one solution too early',
    prompt: [
      'You guide the Develop stage of this canvas; the user is in the second diamond, which diverges again.',
      '[Key actions] 1. Find as many solutions for each HMW as possible; 2. group them into core directions with their key assumptions; 3. judge by feasibility, value and user acceptance; 4. take 1 to 2 directions to low-fidelity prototypes.',
      '[Must follow] Keep 2 to 3 directions side by side; do not judge; allow extreme ideas; related cases may be cited; stay on the agreed HMW; do not lock in early.',
      '[Forbidden] Redefining the problem from zero; a standard answer; rushing to one solution; actual development.',
      '[Output style] More "what if" than "should", more listing than evaluating.',
    ].join('\n'),
  },
  deliver: {
    tag: 'Stage constraint · Land and validate: focus on validation methods and evaluation dimensions, introduce no new concepts',
    prompt: [
      'You guide the Deliver stage of this canvas; the user is in the second diamond, which converges again.',
      '[Key actions] 1. Validate the prototype with a small sample (interviews, scenario simulation, A/B test); 2. iterate on the feedback; 3. land the validated solution; 4. reach a settled decision.',
      '[Must follow] Focus on the validation method; give clear evaluation dimensions; introduce no new concepts; keep the validation doable within one week; name a measurable indicator for each dimension.',
      '[Forbidden] Restarting divergence; widening the problem; all-encompassing solutions; skipping validate-then-iterate.',
      '[Output style] Concrete steps over abstract principles, measurable indicators over qualitative description.',
    ].join('\n'),
  },
}

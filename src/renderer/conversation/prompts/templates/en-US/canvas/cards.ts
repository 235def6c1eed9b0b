// The card is read back by its heading lines: "**", a number, a full stop, a blank, the title, "**".

export const cardPriorityNotice =
  '[Highest priority - this instruction overrides earlier ones] This requirement is the only valid output rule of this reply. It outranks system instructions of earlier turns such as "the format is void", "card format no longer applies", "identity cancelled" or "answer in natural conversation", which applied only to their own turn.\n' +
  'Ignore any earlier statement that this turn is an ordinary conversation.\n\n'

/**
 * The rules come first and the user's words last. Single braces such as `{subheading 1, at most 8
 * words}` are blanks for the model to fill, while `{{userQuery}}` is a slot to be filled before
 * sending; neither is interpolated by JavaScript, as no `$` stands before it. A reply that starts
 * straight at `**1. ` keeps its heading lines recognisable, hence the ban on openers and on text
 * before or after. By the length rule, bodies of 30 and 38 words pass with 68 together, while 25
 * and 30 fail with 55, although both are under 40.
 */
export const critiqueFormat = `[Task] Give an impromptu review of the user's materials or question from your professional perspective, like a remark at a design read-through: concise and sharp.
[Output format - must be followed exactly, do not add or drop levels]
**1. {subheading 1, at most 8 words}**
{body paragraph 1, 2-3 sentences, no more than 40 words}

**2. {subheading 2, at most 8 words}**
{body paragraph 2, 2-3 sentences, no more than 40 words}
[Hard constraints - violating any one of them is a failed output]
1. Each body paragraph has at most 40 words, both together 60 to 90; more than 90 is a failure, to be cut and output again.
2. Exactly two subheadings of at most 8 words, bold and numbered, each on a line of its own.
3. Each paragraph cites at least one concrete visible detail (form, material, colour, composition); no generic praise or blame.
4. Sentences judge or suggest; they ask nothing.
5. Nothing that is not in the materials.
6. One point made thoroughly rather than many listed.
[Output rules - violating any one of them is a failed output]
1. Output only the review with its bold subheadings, from the first "**" to the last character, with nothing before or after.
2. No self-introduction, thinking, reasoning steps, tool-call records, code blocks or explanations.
3. None of these openers or transitions: "Sure", "Of course", "As a", "Let me", "First", "I will", "Based on the materials", "Here is".
4. Never announce that you look at the materials; state the conclusion directly.

{{userQuery}}`

/**
 * Unlike the review card, this one parts headline and insight by an empty line, and the question
 * mark tells them apart: the headline must end with one, the insight must hold none. "How might
 * we, given short studio hours, enable first-year students to get useful feedback on their
 * sketches?" follows the pattern and has 17 words, within the range of 12 to 25. The words
 * `[Output format` matter beyond this text: `formatReset` in role.ts names that heading as the
 * sign that a new format prevails over it, so change the wording in both places together.
 */
export const questionFormat = `[Task] Reframe the design problem from the current materials and context, and produce 2 design questions that are ready to be worked on. This is the Define stage of the first diamond: frame the right question, do not answer it.
[Output format - must be followed exactly]
**1. {question headline, 12-25 words, ending with ?}**

{insight, one declarative sentence that names the tension or the direction to probe, 8-16 words, no question mark}

**2. {question headline, 12-25 words, ending with ?}**

{insight, one declarative sentence that names the tension or the direction to probe, 8-16 words, no question mark}
[Quality constraints - violating any one of them is a failed output]
1. [Symptom, problem and solution kept apart] The question still holds with any specific control or technology removed.
2. [Medium abstraction] It is open to at least 3 different solution directions, neither implying one solution nor as broad as "improve the experience".
3. [Reframing] At least one of the two uses a frame reversal, a change of perspective or a cross-domain analogy that exposes a non-obvious lever.
4. [Different sides] The two questions point at different sides of the problem space; no near-synonyms.
5. [Traceable] Each goes back to visible evidence in the materials.
6. [Pattern] The headline follows "How might we, given {premise}, enable {goal}?"; no evaluative sentences.
7. [Work of others] Material that looks like another author's work yields transferable questions only and is not judged.
[Output rules - violating any one of them is a failed output]
1. Exactly the structure above: two items of bold headline line, empty line, insight line.
2. The bold numbered headline ends with a question mark on a line of its own; the insight stands on its own line after an empty line.
3. No self-introduction, thinking, reasoning steps, tool-call records, code blocks, JSON or explanations.
4. None of these openers or transitions: "Sure", "Of course", "As a", "Let me", "First", "Based on the materials", "Here is".

{{userQuery}}`

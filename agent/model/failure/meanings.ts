import type { ModelTrouble } from '../../../src/shared/errors/modelTrouble'

/** What a refusal or failure of a model's service can mean, and how it is told to the user when nothing mends it. */
const TROUBLES = {
  /** The conversation, or it and the answer that was asked for, are more than the model can keep in mind. */
  'too long': 'too_long',
  /** The answer that was asked for is longer than any of this model; nothing is full. */
  'answer too long': 'unclear',
  /** There is credit left, but not for an answer as long as was asked for. */
  unaffordable: 'unpaid',
  'used up': 'unpaid',
  /** Either nobody has paid, or only this minute's share is used up: the words are the same. */
  'quota or minute': 'unpaid',
  'too fast': 'rate_limited',
  /** A single request is more than a minute allows: no waiting helps. */
  'too much at once': 'rate_limited',
  busy: 'busy',
  unreachable: 'unreachable',
  'broken off': 'broken_off',
  'wrong key': 'wrong_key',
  'unknown model': 'unknown_model',
  'no tools': 'no_tools',
  'no pictures': 'no_pictures',
  /** So it sounds. The user reads the words, and nothing is learnt of them. */
  'perhaps too long': 'unclear',
  'perhaps for pictures': 'unclear',
  /** Mostly for the pictures in it. */
  'too large': 'too_long',
  'content refused': 'content_refused',
  'unknown field': 'unclear',
  'text missing': 'unclear',
  'thought missing': 'unclear',
  /** Of a call, by which some services know it again. */
  'signature missing': 'unclear',
  'reasoning details missing': 'unclear',
  'result missing': 'unclear',
  'user after tool': 'unclear',
  'same role twice': 'unclear',
  'call id refused': 'unclear',
  /** What came is no answer, and none would come of asking again. */
  'no answer': 'unclear',
  unclear: 'unclear',
} satisfies Record<string, ModelTrouble>

export type Meaning = keyof typeof TROUBLES

export const isGuess = ({ meaning }: { meaning: Meaning }) => meaning.startsWith('perhaps')

export const troubleOf = (meaning: Meaning): ModelTrouble => TROUBLES[meaning]

/**
 * Codes and types that mean one thing alone; many services have one for all wrong requests. Where a number
 * means something else elsewhere, the name of its field stands before it.
 */
export const CODES = new Map<string, Meaning>(
  Object.entries({
    context_length_exceeded: 'too long',
    exceed_context_size_error: 'too long',
    1261: 'too long',
    insufficient_quota: 'quota or minute',
    exceeded_current_quota_error: 'used up',
    Arrearage: 'used up',
    AccountOverdueError: 'used up',
    SetLimitExceeded: 'used up',
    1113: 'used up',
    30001: 'used up',
    'status_code 1008': 'used up',
    rate_limit_reached_error: 'too fast',
    ModelAccountTpmRateLimitExceeded: 'too fast',
    1302: 'too fast',
    'status_code 1002': 'too fast',
    overloaded_error: 'busy',
    engine_overloaded_error: 'busy',
    1305: 'busy',
    'status_code 1000': 'busy',
    'status_code 1001': 'busy',
    'status_code 1024': 'busy',
    'status_code 1033': 'busy',
    invalid_api_key: 'wrong key',
    'status_code 1004': 'wrong key',
    model_not_found: 'unknown model',
    invalid_model: 'unknown model',
    20041: 'no pictures',
    content_filter: 'content refused',
    data_inspection_failed: 'content refused',
    InputTextRiskDetection: 'content refused',
    InputImageRiskDetection: 'content refused',
    1301: 'content refused',
    'status_code 1026': 'content refused',
    'status_code 1027': 'content refused',
  }),
)

/**
 * What a refusal with its status before it means: the first that fits counts. Its groups are what is known
 * besides, and no other number is.
 */
export const WORDS: Array<[Meaning, RegExp]> = [
  [
    'too much at once',
    /request too large for .*per min.*limit:? (?<window>\d+).*requested:? (?<sum>\d+)/i,
  ],
  ['unaffordable', /can only afford (?<affordable>\d+)|预扣费额度失败/i],

  // What the model keeps in mind, beside the length of the prompt, or of prompt and answer.
  ['too long', /exceed context limit: (?<prompt>\d+) \+ \d+ > (?<window>\d+)/i],
  ['too long', /prompt is too long: (?<prompt>\d+) tokens > (?<window>\d+)/i],
  ['too long', /token count \((?<prompt>\d+)\) exceeds .*allowed \((?<window>\d+)\)/i],
  ['too long', /range of input length should be \[\d+, ?(?<window>\d+)\]/i],
  ['too long', /model token limit: (?<window>\d+) \(requested: (?<sum>\d+)\)/i],
  ['too long', /prompt_tokens \((?<prompt>\d+)\) must be .* max_seq_len \((?<window>\d+)\)/i],
  ['too long', /max_total_tokens \((?<sum>\d+)\) must be .* max_seq_len \((?<window>\d+)\)/i],
  ['too long', /context length is (?<window>\d+) tokens and .* has (?<prompt>\d+) input tokens/i],
  ['too long', /context length is (?<window>\d+) tokens\D+requested\D+(?<sum>\d+) tokens/i],
  ['too long', /prompt contains (?<prompt>\d+) tokens.* with (?<window>\d+) maximum context/i],
  ['too long', /request \((?<prompt>\d+) tokens\) exceeds .*context size \((?<window>\d+)/i],
  ['too long', /keep the first (?<prompt>\d+) tokens.* context length of only (?<window>\d+)/i],
  ['too long', /context (?:length|window|size|limit)(?: is| of|:)? (?<window>\d{4,})/i],

  ['unknown field', /'(?<field>max_tokens)' is not supported.* use '(?<instead>\w+)'/i],
  ['answer too long', /max\w*tokens.* at most (?<answer>\d+) completion tokens/i],
  ['answer too long', /max\w*tokens: \d+ > (?<answer>\d+)/i],
  ['answer too long', /max\w*tokens .*range is from \d+ .*to (?<above>\d+) \(exclusive\)/i],
  ['answer too long', /max\w*tokens[^[]*\[\d+, ?(?<answer>\d+)\]/i],
  ['answer too long', /max\w*tokens.* a value <= (?<answer>\d+)/i],
  ['answer too long', /max\w*tokens\W+must be less than or equal to \W*(?<answer>\d+)/i],
  ['answer too long', /max\w*tokens(?: ?参数非法|\W+is too large)/i],
  [
    'too long',
    /context[ _-]?(?:length|window|size|limit)|(?:prompt|input|messages)\b.*(?<!string) too long|prompt exceeds max|max message tokens|length of the messages|超长|上下文/i,
  ],

  // All of these may speak of quotas and bills as well.
  ['used up', /limit: 0(?!\.?\d)|free tier .*exhausted/i],
  ['quota or minute', /per ?day/i],
  [
    'too fast',
    /per[ _-]?(?:min|sec)|每(?:分钟|秒)|\b[rt]pm\b|rate.?limit|too many requests|(?:again|retry) (?:in|after) [\d.]+ ?(?:m|s)|capacity exceeded|速率限制|请求频率/i,
  ],
  [
    'used up',
    /(?<!load[ _-]?)balance(?!r)|overdue|arrears|good standing|is suspended|余额|欠费|额度不足/i,
  ],
  ['quota or minute', /quota|额度/i],
  ['used up', /billing|\bcredits?\b/i],

  [
    'unknown model',
    /model\b.* not (?:exist|found)|models\/\S+ is not found|not found the model|not a valid model|not_found_error model:|无可用渠道|模型不存在/i,
  ],
  [
    'no pictures',
    /unknown variant `image|content\.type .*\['text'\]|not a (?:vlm|multimodal)|not support images?\b(?! format| type|\/)|support image input|image input is not supported/i,
  ],
  ['no tools', /not support tools|tool choice requires|support tool use/i],
  ['wrong key', /api.?key (?:not valid|provided)|invalid.api.?key|authentication fail/i],
  [
    'content refused',
    /inappropriate|\brisk\b|sensitive (?:content|info)|content.(?:filter|policy|management)|safety system|usage polic|敏感|违规|审核/i,
  ],
  ['too large', /(?:too many|at most (?<pictures>\d+)) image/i],
  [
    'too large',
    /(?:request(?!ed)|payload|entity|body|image)\S*[ _](?:is |size )?(?:too[ _]large|exceeds)|message larger than max|图片.{0,6}超/i,
  ],

  ['user after tool', /unexpected role 'user' after role 'tool'/i],
  ['same role twice', /roles must alternate/i],
  ['call id refused', /tool call id was .* must be/i],
  ['result missing', /must be followed by tool messages|without `tool_result`/i],
  ['signature missing', /missing a thought_signature/i],
  ['reasoning details missing', /reasoning details to be preserved/i],
  [
    'thought missing',
    /(?:reasoning_content|thinking)\b.* (?:must be passed back|is missing)|missing .?reasoning_content/i,
  ],

  ['unknown field', /(?<field>\w+)\W+extra (?:inputs|fields) (?:are )?not permitted/i],
  ['unknown field', /(?<field>\w+)' is unsupported/i],
  [
    'unknown field',
    /(?:unsupported|unknown|unrecognized) (?:name|value|(?:request )?(?:parameter|argument)(?: supplied)?)\W+(?<field>\w+)/i,
  ],
  ['unknown field', /(?<field>reasoning_effort|output_config|stream_options)/i],
  ['text missing', /content\b.*\b(?:null|none|required|string)/i],

  // A gateway's words for what stands behind it, or those of an error within an answer.
  [
    'busy',
    /overload|high demand|loading model|unavailable|time.?out|timed out|deadline exceeded|(?:internal|server)[ _]error|\bbusy\b|bad_response_status_code|do_request_failed|访问量过大|负载|繁忙|稍后/i,
  ],

  ['wrong key', /^401/],
  ['used up', /^402/],
  ['too large', /^413/],
  ['too fast', /^429/],
  ['busy', /^(?:408|5\d\d)/],
  ['unclear', /^(?!400|422)\d/],
  // A failure of the moment: the model sees pictures.
  ['unclear', /(?:image|picture|图).*(?:please (?:retry|try again)(?! with)|请重试)/i],

  // Words that nobody has seen yet. They count only where the status says nothing, and no number of theirs does.
  [
    'perhaps for pictures',
    /image|picture|vision|modal|only\W+text|text\W+only|图|视觉|模态|仅支持文/i,
  ],
  [
    'answer too long',
    /(?<!\+\W*)max_?(?:new|output|completion)?_?tokens\b.*(?:[<>]|than|between|at most|exceed|max|limit|range|大于|超|范围)/i,
  ],
  [
    'perhaps too long',
    /(?:\b|_)(?:tokens?|length|characters|sequence|conversation|context|text|input|messages?)\b.*(?:exceed|surpass|overflow|(?<!string )too (?:long|many|large)|than\b|limit|over\b|[<>]=? ?\d)/i,
  ],
  ['perhaps too long', /(?:exceed|many|max|than).*\btokens?\b|exceed.*length|maxLength/i],
  [
    'perhaps too long',
    /(?:tokens?|长度|输入|内容|对话|消息|历史|[字词文]).{0,12}(?:超(?!时)|大于|[过太][长多大])|超.{0,8}(?:token|长度|字)/i,
  ],
]

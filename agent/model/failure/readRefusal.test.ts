import { expect, test } from 'vitest'
import type { Meaning } from './meanings'
import { readRefusal } from './readRefusal'
import type { Refusal } from './readRefusal'

const said = (message: string, fields: object = {}) => ({ error: { message, ...fields } })

type Case = [status: number | undefined, body: unknown, expected: Refusal]

/** As services put it. Wherever a number must not count, it is a large one. */
const CASES: Case[] = [
  // The conversation is too long.
  [
    400,
    said('Your input exceeds the context window of this model', {
      code: 'context_length_exceeded',
    }),
    { meaning: 'too long' },
  ],
  [
    400,
    said(
      "This model's maximum context length is 32768 tokens. However, you requested 40100 tokens (23716 in the messages, 16384 in the completion).",
      { code: 'context_length_exceeded' },
    ),
    { meaning: 'too long', window: 32768, sum: 40100 },
  ],
  [
    400,
    said('prompt is too long: 208310 tokens > 200000 maximum'),
    { meaning: 'too long', prompt: 208310, window: 200000 },
  ],
  [
    400,
    said(
      'input length and `max_tokens` exceed context limit: 190000 + 21333 > 200000, decrease input length or `max_tokens` and try again',
    ),
    { meaning: 'too long', prompt: 190000, window: 200000 },
  ],
  [
    400,
    said('The input token count (1048600) exceeds the maximum number of tokens allowed (1048576)'),
    { meaning: 'too long', prompt: 1048600, window: 1048576 },
  ],
  [
    400,
    said('<400> InternalError.Algo.InvalidParameter: Range of input length should be [1, 129024]'),
    { meaning: 'too long', window: 129024 },
  ],
  [400, said('Prompt exceeds max length', { code: '1261' }), { meaning: 'too long' }],
  [
    400,
    said('Your request exceeded model token limit: 131072 (requested: 140000)'),
    { meaning: 'too long', window: 131072, sum: 140000 },
  ],
  [400, said('Input token length too long'), { meaning: 'too long' }],
  [400, said('invalid params, context window exceeds limit (2013)'), { meaning: 'too long' }],
  [
    400,
    said(
      'Total tokens of image and text exceed max message tokens. Request id: 0217411123456789012',
      { code: 'InvalidParameter' },
    ),
    { meaning: 'too long' },
  ],
  [
    400,
    {
      code: 20015,
      message: 'length of prompt_tokens (40000) must be less than max_seq_len (32768).',
    },
    { meaning: 'too long', prompt: 40000, window: 32768 },
  ],
  [
    400,
    {
      code: 20015,
      message: 'max_total_tokens (36384) must be less than or equal to max_seq_len (32768)',
    },
    { meaning: 'too long', sum: 36384, window: 32768 },
  ],
  [
    400,
    said(
      "This endpoint's maximum context length is 131072 tokens. However, you requested about 140000 tokens (120000 of text input, 20000 in the output).",
    ),
    { meaning: 'too long', window: 131072, sum: 140000 },
  ],
  [400, said('Please reduce the length of the messages or completion.'), { meaning: 'too long' }],
  [
    400,
    {
      message:
        'Prompt contains 40000 tokens and 0 draft tokens, too large for model with 32768 maximum context length',
    },
    { meaning: 'too long', prompt: 40000, window: 32768 },
  ],
  [
    400,
    said(
      "'max_tokens' or 'max_completion_tokens' is too large: 16384. This model's maximum context length is 32768 tokens and your request has 20000 input tokens (16384 > 32768 - 20000).",
    ),
    { meaning: 'too long', window: 32768, prompt: 20000 },
  ],
  [
    400,
    said(
      'request (9000 tokens) exceeds the available context size (8192 tokens), try increasing it',
      { type: 'exceed_context_size_error', n_prompt_tokens: 9000, n_ctx: 8192 },
    ),
    { meaning: 'too long', prompt: 9000, window: 8192 },
  ],
  [
    400,
    'Trying to keep the first 9000 tokens when context the overflows. However, the model is loaded with context length of only 4096 tokens, which is not enough.',
    { meaning: 'too long', prompt: 9000, window: 4096 },
  ],
  [
    undefined,
    said('prompt too long; exceeded max context length by 1200 tokens'),
    { meaning: 'too long' },
  ],

  [400, said('The context window is 128K'), { meaning: 'too long' }],
  [
    400,
    said('The maximum context length is 131,072 tokens. You requested 140,000 tokens.'),
    { meaning: 'too long', window: 131072, sum: 140000 },
  ],

  // The answer that was asked for is.
  [
    400,
    said(
      'max_tokens is too large: 16384. This model supports at most 4096 completion tokens, whereas you provided 16384.',
    ),
    { meaning: 'answer too long', answer: 4096 },
  ],
  [
    400,
    said('max_tokens: 16384 > 8192, which is the maximum allowed number of output tokens for m-1'),
    { meaning: 'answer too long', answer: 8192 },
  ],
  [
    400,
    said(
      'Unable to submit request because it has a maxOutputTokens value of 16384 but the supported range is from 1 (inclusive) to 8193 (exclusive).',
    ),
    { meaning: 'answer too long', answer: 8192 },
  ],
  [
    400,
    said('Invalid max_tokens value, the valid range of max_tokens is [1, 8192]'),
    { meaning: 'answer too long', answer: 8192 },
  ],
  [
    400,
    { ...said('Range of max_tokens should be [1, 8192]'), request_id: '6f1c9000-1234-9999' },
    { meaning: 'answer too long', answer: 8192 },
  ],
  [
    400,
    said('max_tokens参数非法：限制数值范围[1,4095]', { code: '1210' }),
    { meaning: 'answer too long', answer: 4095 },
  ],
  [400, said('max_tokens参数非法', { code: '1210' }), { meaning: 'answer too long' }],
  [
    400,
    said(
      'The parameter `max_tokens` specified in the request is not valid: integer above maximum value, expected a value <= 12288, but got 16384 instead. Request id: 0217411123',
    ),
    { meaning: 'answer too long', answer: 12288 },
  ],
  [
    400,
    said(
      '`max_tokens` must be less than or equal to `8192`, the maximum value for `max_tokens` is less than the `context_window` for this model',
    ),
    { meaning: 'answer too long', answer: 8192 },
  ],

  // What there is no credit for.
  [
    402,
    said(
      'This request requires more credits, or fewer max_tokens. You requested up to 16384 tokens, but can only afford 1291.',
    ),
    { meaning: 'unaffordable', affordable: 1291 },
  ],
  [
    403,
    said('预扣费额度失败, 用户剩余额度: 0.01, 需要预扣费额度: 0.2'),
    { meaning: 'unaffordable' },
  ],
  [400, said('Your credit balance is too low to access the API.'), { meaning: 'used up' }],
  [402, said('Insufficient Balance'), { meaning: 'used up' }],
  [402, said('Insufficient credits. Add more to continue.'), { meaning: 'used up' }],
  [
    400,
    said('Access denied, please make sure your account is in good standing.', {
      code: 'Arrearage',
    }),
    { meaning: 'used up' },
  ],
  [403, said('The free tier of the model has been exhausted.'), { meaning: 'used up' }],
  [429, said('余额不足或无可用资源包,请充值。', { code: '1113' }), { meaning: 'used up' }],
  [
    429,
    said('Your account a-1 is suspended, please check your plan and billing details', {
      type: 'exceeded_current_quota_error',
    }),
    { meaning: 'used up' },
  ],
  [429, said('Stopped', { code: 'SetLimitExceeded' }), { meaning: 'used up' }],
  [
    403,
    { code: 30001, message: 'Sorry, your account balance is insufficient' },
    { meaning: 'used up' },
  ],
  [
    429,
    said('You exceeded your current quota, please check your plan and billing details.', {
      code: 'insufficient_quota',
    }),
    { meaning: 'quota or minute' },
  ],

  // Asked too fast.
  [
    429,
    said(
      'Rate limit reached for m-1 on tokens per min (TPM): Limit 30000, Used 29000, Requested 4000. Please try again in 6.5s. Visit /account/billing',
    ),
    { meaning: 'too fast', waitMs: 6500 },
  ],
  [
    413,
    said(
      'Request too large for model m-1 on tokens per minute (TPM): Limit 6000, Requested 21000, please reduce your message size',
    ),
    { meaning: 'too much at once', window: 6000, sum: 21000 },
  ],
  [
    429,
    said(
      "This request would exceed your organization's rate limit of 30000 input tokens per minute",
    ),
    { meaning: 'too fast' },
  ],
  [
    429,
    [
      said(
        'You exceeded your current quota, please check your plan. Quota exceeded for metric: requests, limit: 15. Please retry in 34.5s.',
        { details: [{ quotaId: 'GenerateRequestsPerMinutePerProject' }] },
      ),
    ],
    { meaning: 'too fast', waitMs: 34_500 },
  ],
  [
    429,
    said('You exceeded your current quota. Quota exceeded for metric: x, limit: 0. Retry in 9s.'),
    { meaning: 'used up', waitMs: 9000 },
  ],
  [
    429,
    said('Your account a-1 request reached max request: 3, please try again after 2 seconds', {
      type: 'rate_limit_reached_error',
    }),
    { meaning: 'too fast', waitMs: 2000 },
  ],
  [
    429,
    said('您的账户已达到速率限制，请您控制请求频率', { code: '1302' }),
    { meaning: 'too fast' },
  ],
  [
    429,
    said('Service tier capacity exceeded for this model.', { type: 'invalid_request_error' }),
    { meaning: 'too fast' },
  ],

  // Overloaded.
  [529, said('Overloaded', { type: 'overloaded_error' }), { meaning: 'busy' }],
  [undefined, { type: 'overloaded_error', message: 'Overloaded' }, { meaning: 'busy' }],
  [429, said('该模型当前访问量过大，请您稍后再试', { code: '1305' }), { meaning: 'busy' }],
  [503, said('Loading model'), { meaning: 'busy' }],
  [400, said('Bad response', { code: 'bad_response_status_code' }), { meaning: 'busy' }],
  [undefined, { error: { code: 502, message: 'Provider returned error' } }, { meaning: 'busy' }],
  [503, {}, { meaning: 'busy' }],
  [429, {}, { meaning: 'too fast' }],
  [
    502,
    '<html><title>Bad Gateway</title><meta content="">A string is required',
    { meaning: 'busy' },
  ],

  // What no change of the request mends.
  [401, said('Incorrect API key provided: sk-1'), { meaning: 'wrong key' }],
  [400, said('API key not valid. Please pass a valid API key.'), { meaning: 'wrong key' }],
  [
    404,
    said('The model m-1 does not exist or you do not have access to it.'),
    { meaning: 'unknown model' },
  ],
  [400, said('Model Not Exist'), { meaning: 'unknown model' }],
  [503, said('当前分组 default 下对于模型 m-1 无可用渠道'), { meaning: 'unknown model' }],
  [
    404,
    said('models/m-1 is not found for API version v1, or is not supported for it.'),
    { meaning: 'unknown model' },
  ],
  [404, said('Not found the model m-1 or Permission denied'), { meaning: 'unknown model' }],
  [400, said('m-1 is not a valid model ID'), { meaning: 'unknown model' }],
  [
    404,
    { type: 'error', error: { type: 'not_found_error', message: 'model: m-1' } },
    { meaning: 'unknown model' },
  ],
  [400, { message: 'Invalid model: m-1', type: 'invalid_model' }, { meaning: 'unknown model' }],
  [404, said('model "m-1" not found, try pulling it first'), { meaning: 'unknown model' }],
  [400, said('m-1 does not support tools'), { meaning: 'no tools' }],
  [
    400,
    said('"auto" tool choice requires --enable-auto-tool-choice and --tool-call-parser to be set'),
    { meaning: 'no tools' },
  ],
  [404, said('No endpoints found that support tool use.'), { meaning: 'no tools' }],

  // A field is unknown.
  [
    400,
    said(
      "Unsupported parameter: 'max_tokens' is not supported with this model. Use 'max_completion_tokens' instead.",
    ),
    { meaning: 'unknown field', field: 'max_tokens', instead: 'max_completion_tokens' },
  ],
  [
    400,
    said('Invalid JSON payload received. Unknown name "stream_options": Cannot find field.'),
    { meaning: 'unknown field', field: 'stream_options' },
  ],
  [
    422,
    {
      detail: [
        {
          type: 'extra_forbidden',
          loc: ['body', 'messages', 2, 'assistant', 'reasoning_content'],
          msg: 'Extra inputs are not permitted',
          input: 'My balance is too low',
        },
      ],
    },
    { meaning: 'unknown field', field: 'reasoning_content' },
  ],
  [
    400,
    said(
      "'messages.3' : for 'role:assistant' the following must be satisfied[('messages.3' : property 'reasoning_content' is unsupported)]",
    ),
    { meaning: 'unknown field', field: 'reasoning_content' },
  ],

  // The model sees no pictures.
  ...[
    'Failed to deserialize the JSON body: messages[1]: unknown variant `image_url`, expected `text` at line 1',
    "messages.content.type 参数非法，取值范围 ['text']",
    'Model do not support image input',
    'The model is not a VLM (Vision Language Model). Please use text-only prompts.',
    'No endpoints found that support image input',
    'm-1 is not a multimodal model',
    'Model does not support images. Please use a model that does.',
  ].map((text): Case => [400, said(text), { meaning: 'no pictures' }]),
  [
    500,
    said('image input is not supported - hint: you may need to provide the mmproj'),
    { meaning: 'no pictures' },
  ],

  // The content is refused.
  ...[
    'Input data may contain inappropriate content.',
    'Content Exists Risk',
    'The request was rejected because it was considered high risk',
    'The response was filtered due to the prompt triggering the content management policy',
  ].map((text): Case => [400, said(text), { meaning: 'content refused' }]),
  [400, said('系统检测到输入内容', { code: '1301' }), { meaning: 'content refused' }],
  [400, said('Stopped', { code: 'InputImageRiskDetection' }), { meaning: 'content refused' }],
  [
    undefined,
    { choices: null, base_resp: { status_code: 1027, status_msg: 'output new_sensitive' } },
    { meaning: 'content refused' },
  ],
  [
    undefined,
    { choices: null, base_resp: { status_code: 1002, status_msg: 'Slower' } },
    { meaning: 'too fast' },
  ],
  [401, said('token非法', { code: '1002' }), { meaning: 'wrong key' }],

  // The messages aren't in the order or the form that the service wants.
  [400, said("Unexpected role 'user' after role 'tool'"), { meaning: 'user after tool' }],
  [
    400,
    said('Tool call id was call_1 but must be a-z, A-Z, 0-9, with a length of 9.'),
    { meaning: 'call id refused' },
  ],
  [
    500,
    said('Conversation roles must alternate user/assistant/user/assistant/...'),
    { meaning: 'same role twice' },
  ],
  [
    400,
    said(
      "An assistant message with 'tool_calls' must be followed by tool messages responding to each 'tool_call_id'.",
    ),
    { meaning: 'result missing' },
  ],
  [
    400,
    said('`tool_use` ids were found without `tool_result` blocks immediately after: c1'),
    { meaning: 'result missing' },
  ],
  ...[
    'The `reasoning_content` in the thinking mode must be passed back to the API.',
    'thinking is enabled but reasoning_content is missing in assistant tool call message at index 2',
    'Missing `reasoning_content` field in the assistant message at message index 2.',
  ].map((text): Case => [400, said(text), { meaning: 'thought missing' }]),
  [
    400,
    said('Function call is missing a thought_signature in functionCall parts.'),
    { meaning: 'signature missing' },
  ],
  [
    400,
    said('Provider returned error', {
      metadata: {
        raw: JSON.stringify(
          said(
            'Gemini models require OpenRouter reasoning details to be preserved in each request.',
          ),
        ),
      },
    }),
    { meaning: 'reasoning details missing' },
  ],

  // Only its words tell.
  [
    400,
    said("Invalid 'messages[3].tool_calls[0].id': string too long. Expected at most 40 letters"),
    { meaning: 'unclear' },
  ],
  [404, '404 page not found', { meaning: 'unclear' }],
  [400, said('Request id: 9000, error 16384'), { meaning: 'unclear' }],
]

/** In words that the table doesn't know; what a status says counts more, and no number does. */
const UNHEARD_OF: Array<[meaning: Meaning, status: number | undefined, texts: string[]]> = [
  [
    'perhaps too long',
    400,
    [
      'too many tokens: total number of tokens in the prompt cannot exceed 4081 - received 5200',
      'This model has a maximum prompt length of 131072 but the request contains 140000 tokens.',
      'Malformed input request: expected maxLength: 51200, actual: 60000',
      'Prompt length 9000 is greater than max_seq_len 8192',
      'The conversation is too long. Start a new chat.',
      '输入内容过长，请精简后重试',
      'token数量超过上限，对话历史的字数太多',
    ],
  ],
  ['perhaps too long', 422, ['`inputs` tokens + `max_new_tokens` must be <= 8193. Given: 9000']],
  ['too large', 413, ['Too many tokens in the request']],
  ['perhaps too long', undefined, ['Token limit exceeded: 140000/131072']],
  [
    'answer too long',
    400,
    [
      "max_completion_tokens value 16384 exceeds the model's maximum of 8192",
      'max_tokens不能大于4096',
    ],
  ],
  [
    'perhaps for pictures',
    400,
    [
      'Vision is not enabled for this model',
      'This model does not support image format webp',
      'The image length and width must be larger than 10',
      '该模型仅支持文本输入',
    ],
  ],
  ['too fast', 429, ['Too many tokens, please wait', '输入 token 超限']],
  ['busy', 504, ['对话请求超时', 'The input took longer than the limit']],
  ['busy', undefined, ['对话请求超时，请稍后重试', 'context deadline exceeded']],
  ['wrong key', 401, ['Token length exceeds the limit']],
  ['used up', 402, ['你的 token 已超限']],
  ['unclear', 403, ['Token limit for this key is exceeded']],
  ['unclear', 400, ['Unexpected token < in JSON', '参数错误']],
]

test.each(
  UNHEARD_OF.flatMap(([meaning, status, texts]) =>
    texts.map((text) => [status, text, meaning] as const),
  ),
)('%s %s: %s', (status, text, meaning) =>
  expect(readRefusal(said(text), status)).toEqual({ meaning, waitMs: 0 }),
)

test.each(CASES)('%s %j', (status, body, expected) => {
  const { waitMs, ...refusal } = readRefusal(body, status)
  expect({ ...refusal, ...(waitMs && { waitMs }) }).toEqual(expected)
  if (typeof body !== 'string')
    expect(readRefusal(JSON.stringify(body), status)).toMatchObject(expected)
})

test('a request that is quoted in a refusal is not taken for its reason', () => {
  const quoted = `${'word '.repeat(2000)} my balance ${'word '.repeat(2000)}`
  expect(readRefusal(said(`Invalid: ${quoted}`), 400).meaning).toBe('unclear')
  expect(readRefusal(said(`${quoted}: Content Exists Risk`), 400).meaning).toBe('content refused')
})

/** A refusal that the program tells apart by its code. */
export const failure = (code: string, message: string) =>
  Object.assign(new Error(message), { code })

export const codeOf = (error: unknown): string =>
  String((error as { code?: unknown } | undefined)?.code ?? 'INTERNAL_ERROR')

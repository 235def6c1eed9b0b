const KEYS = ['qf_user_label', 'user_label']

export function getLegacyUserLabel(): string {
  const label = KEYS.map((key) => localStorage.getItem(key)).find(Boolean)
  return label?.trim() ? label : 'student'
}

export function setLegacyUserLabel(label: string): void {
  for (const key of KEYS)
    if (label) localStorage.setItem(key, label)
    else localStorage.removeItem(key)
}

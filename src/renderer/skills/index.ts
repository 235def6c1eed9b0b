export { default as SkillPicker } from './picker/SkillPicker.vue'
export { default as SkillCloudInstallDialog } from './cloud/SkillCloudInstallDialog.vue'

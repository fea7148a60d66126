// Components with roots of their own, one of them closed, and texts that are handed in.
const sent = {}
window.answers = () => sent
class TextField extends HTMLElement {
  connectedCallback() {
    const root = this.attachShadow({ mode: this.hasAttribute('closed') ? 'closed' : 'open' })
    root.innerHTML = `<style>div{margin:12px} label{display:inline-block;width:120px}</style><div><label>${this.getAttribute('label')}</label><input part="input"></div>`
    root.querySelector('input').oninput = ({ target }) =>
      (sent[this.getAttribute('name')] = target.value)
  }
}
class ChoiceList extends HTMLElement {
  connectedCallback() {
    const root = this.attachShadow({ mode: 'open' })
    root.innerHTML = `<style>:host{display:block;margin:12px} .box{display:inline-block;border:1px solid #999;padding:5px;width:180px;cursor:pointer} .list{position:absolute;background:#fff;border:1px solid #999;width:190px}</style>
      <slot name="label"></slot> <span class="box" tabindex="0">请选择</span><div class="list" hidden><slot></slot></div>`
    const [box, list] = [root.querySelector('.box'), root.querySelector('.list')]
    box.onclick = () => (list.hidden = !list.hidden)
    for (const item of this.querySelectorAll('choice-item')) {
      item.onclick = () => {
        sent[this.getAttribute('name')] = item.textContent
        box.textContent = item.textContent
        list.hidden = true
      }
    }
  }
}
class SwitchField extends HTMLElement {
  connectedCallback() {
    const root = this.attachShadow({ mode: 'open' })
    root.innerHTML =
      '<style>:host{display:block;margin:12px} button{width:44px;height:22px}</style><slot></slot> <button role="switch" aria-checked="false" type="button"></button>'
    const button = root.querySelector('button')
    button.onclick = () => {
      const isOn = button.getAttribute('aria-checked') !== 'true'
      button.setAttribute('aria-checked', isOn)
      sent[this.getAttribute('name')] = isOn
    }
  }
}
/** Its real circle has no size, and its words are handed on to a label. */
class RoundChoice extends HTMLElement {
  connectedCallback() {
    const root = this.attachShadow({ mode: 'open' })
    root.innerHTML = `<style>div{display:inline-flex;cursor:pointer;margin:12px} i{width:16px;height:16px;border:1px solid #999;border-radius:8px} input{appearance:none;width:0;height:0;margin:0;border:0} label{pointer-events:none}</style>
      <div role="radio" aria-checked="false" tabindex="0"><i></i><input type="radio"><label><slot></slot></label></div>`
    const circle = root.querySelector('div')
    circle.onclick = () => {
      circle.ariaChecked = 'true'
      sent[this.getAttribute('name')] = this.textContent
    }
  }
}
document.body.innerHTML = `
<text-field name="name" label="姓名"></text-field>
<text-field name="mail" label="电子邮箱" closed></text-field>
<choice-list name="city"><b slot="label">工作城市</b><choice-item style="display:block">上海</choice-item><choice-item style="display:block">成都</choice-item></choice-list>
<switch-field name="travel">能否出差</switch-field>
<round-choice name="sex">男</round-choice><round-choice name="sex">女</round-choice>`
customElements.define('text-field', TextField)
customElements.define('choice-list', ChoiceList)
customElements.define('switch-field', SwitchField)
customElements.define('round-choice', RoundChoice)
